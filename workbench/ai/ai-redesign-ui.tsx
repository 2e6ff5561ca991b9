/** What other areas mount of the AI image redesign. */
export { PackImageReviewBar } from "./redesign/pack-review-bar";
export { RedesignPackBadges } from "./redesign/pack-badges";
export { BatchImagesButton } from "./redesign/request-button";
export { ReviewDialog } from "./redesign/review-dialog";
