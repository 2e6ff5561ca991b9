/** What the library, the pack page and the publication records share of a product's way to the store. */
export { BatchImagesButton, PackImageReviewBar } from "../ai/ai-redesign-ui";
export { readLibraryState, restoreLibraryScroll, saveLibraryState } from "./library-view-state";
export type { LibraryNavigation, LibraryView, LibraryViewState } from "./library-view-state";
export { PackBadges } from "./pack-badges";
export { PublishFailuresProvider, RecordFailure } from "./publish-failures";
export { ReturnToLibrary } from "./return-to-library";
export { StatusTag } from "./status-tag";
export { usePoll } from "./use-poll";
export { ProductFailure, PublicationLibraryStatus, WorkflowProvider } from "./workflow-details";
