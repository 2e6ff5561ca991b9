// Gives the screens the tenant's look through the document alone: each step finds its targets and adds what is missing.
import { collapseAccountOnLeaving, enhanceSidebarAccount } from "./account-area";
import { enhanceButton } from "./buttons";
import { enhanceCaptureDrafts } from "./capture-overview";
import { enhanceCloudClosePreference } from "./close-sync-button";
import { changedElements, observeChanges, wholeDocument, type Changes } from "../shared/document/document-changes";
import { addClass, createPassScheduler } from "../shared/document/dom-text";
import { enhanceProductTables } from "./product-tables";
import { enhancePublishDetails } from "./publish-details";
import { refreshSettingsIcons, simplifyCollectionSettings, simplifyModelSettings } from "./settings-decorations";
import { classifyPage, enhanceAppHeader, enhanceSidebarIcons, enhanceStatusTags } from "./shell-decorations";
import { enhanceSlotTools } from "./slot-tools";
import { createSystemMaintenance } from "./system-maintenance";
import "./marvik-ui.css";
import "./product-decorations.css";
import "./settings-decorations.css";
import "./system-maintenance.css";

const SCOPE = "corvel-marvik-ui";

/**
 * Runs on every pass, so the title is compared before it is written. An absent or empty brand
 * attribute leads to the default title.
 */
function markDocument(): void {
  addClass(document.body, SCOPE);
  const title = document.documentElement.dataset.workbenchBrand || "Corvel ERP";
  if (document.title !== title) document.title = title;
}

/**
 * Visits only the buttons that the changes concern, which keeps a pass cheap on a page with long
 * lists.
 */
function enhanceButtons(changes: Changes): void {
  for (const button of changedElements<HTMLButtonElement>(changes, "button")) enhanceButton(button);
}

/**
 * Each step is handed the changes, but a step may ignore them and search the document itself, as
 * `enhanceSidebarAccount` does. Steps run again and again, so each must recognise its own earlier
 * work.
 */
type Step = (changes: Changes) => void;

// The order matters: later steps read what earlier ones have left.
const FRAME: readonly Step[] = [enhanceAppHeader, enhanceSidebarAccount, enhanceCloudClosePreference];
/** These only mark what is there; the others press controls or add buttons, which the next pass must see. */
const DECORATIONS: readonly Step[] = [
  enhanceStatusTags,
  enhanceSidebarIcons,
  enhancePublishDetails,
  markDocument,
  classifyPage,
  enhanceProductTables,
  enhanceButtons,
  enhanceCaptureDrafts,
];
/**
 * The maintenance step is created once, when the module loads, and the same function then serves
 * all passes.
 */
const SETTINGS: readonly Step[] = [
  simplifyCollectionSettings,
  refreshSettingsIcons,
  createSystemMaintenance(),
  simplifyModelSettings,
  enhanceSlotTools,
];

/**
 * One complete pass. Called without arguments it treats the whole document as changed and runs the
 * decorations directly, so it also works without an observer.
 */
export function reconcile(changes = wholeDocument(), quietly = (decorate: () => void) => decorate()): void {
  const run = (steps: readonly Step[]) => steps.forEach((step) => step(changes));
  addClass(document.documentElement, SCOPE);
  run(FRAME);
  // Only the decorations are wrapped. The groups before and after run in the open, so that what
  // they add is noticed and gets its decoration in the next pass.
  quietly(() => run(DECORATIONS));
  run(SETTINGS);
}

export function startTenantUi(): void {
  // The callback uses `changes`, which is declared one line below. That works because it runs only
  // once a pass is due; running it during this call would throw.
  const requestPass = createPassScheduler(() => reconcile(changes.take(), changes.quietly));
  const changes = observeChanges(requestPass);
  for (const event of ["hashchange", "popstate"]) window.addEventListener(event, requestPass);
  // Typing alters a field's value but not the document tree, so it takes these events to bring the
  // draft summary up to date. Capturing at the window catches them even where a handler stops them
  // further down.
  for (const event of ["input", "change"]) window.addEventListener(event, requestPass, true);
  collapseAccountOnLeaving();
  // The first pass covers what is on the page already, before any change or event.
  requestPass();
}
