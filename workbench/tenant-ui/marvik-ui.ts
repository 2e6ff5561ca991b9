// Gives the screens the tenant's look through the document alone: each step finds its targets and adds what is missing.
import { collapseAccountOnLeaving, enhanceSidebarAccount } from "./account-area";
import { enhanceButton } from "./buttons";
import { enhanceCloudClosePreference } from "./close-sync-button";
import { addClass, createPassScheduler } from "./dom-text";
import { enhancePublishDetails } from "./publish-details";
import { refreshSettingsIcons, simplifyCollectionSettings, simplifyModelSettings } from "./settings-decorations";
import { classifyPage, enhanceAppHeader, enhanceSidebarIcons, enhanceStatusTags } from "./shell-decorations";
import { createSystemMaintenance } from "./system-maintenance";
import "./marvik-ui.css";
import "./settings-decorations.css";
import "./system-maintenance.css";

const SCOPE = "corvel-marvik-ui";

function markDocument(): void {
  addClass(document.body, SCOPE);
  const title = document.documentElement.dataset.workbenchBrand || "Corvel ERP";
  if (document.title !== title) document.title = title;
}

function enhanceButtons(): void {
  for (const button of document.querySelectorAll("button")) enhanceButton(button);
}

/** The order matters: later steps read what earlier ones have left. */
const STEPS: readonly (() => void)[] = [
  enhanceAppHeader,
  enhanceSidebarAccount,
  enhanceCloudClosePreference,
  enhanceStatusTags,
  enhanceSidebarIcons,
  enhancePublishDetails,
  markDocument,
  classifyPage,
  enhanceButtons,
  simplifyCollectionSettings,
  refreshSettingsIcons,
  createSystemMaintenance(),
  simplifyModelSettings,
];

export function reconcile(): void {
  addClass(document.documentElement, SCOPE);
  for (const step of STEPS) step();
}

export function startTenantUi(): void {
  const requestPass = createPassScheduler(reconcile);
  new MutationObserver(requestPass).observe(document.documentElement, { childList: true, subtree: true });
  for (const event of ["hashchange", "popstate"]) window.addEventListener(event, requestPass);
  for (const event of ["input", "change"]) window.addEventListener(event, requestPass, true);
  collapseAccountOnLeaving();
  requestPass();
}
