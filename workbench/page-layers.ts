// What works on the whole page beside the screens. The order matters: the brand's pass comes before the tenant's.
import { installSearchDiagnostics } from "./addons/search-diagnostics";
import { startEntryPlacement } from "./addons/workspace-entry-placement";
import { startBranding } from "./branding/quenta-workbench-branding";
import { startMemberMessages } from "./messages/member-message-center";
import { startOrderAlerts } from "./orders/alerts/order-alerts";
import { markBrokenImages } from "./shared/document/broken-images";
import { ignoreClicksOnMovedRows } from "./shared/document/steady-clicks";
import { ignoreRepeatedEnter, keepFocusOfDisabledButtons, keepKeysInTopmostDialog, returnFocusAfterDialogs } from "./shared/page/dialog-keys";
import { startTenantUi } from "./tenant-ui/marvik-ui";

/**
 * Runs the starters one after another without waiting for any of them. An exception in one would
 * keep those below it from starting. Nothing is returned, so the caller gets no means to stop a
 * layer.
 */
export function startPageLayers(): void {
  keepKeysInTopmostDialog();
  ignoreRepeatedEnter();
  returnFocusAfterDialogs();
  keepFocusOfDisabledButtons();
  markBrokenImages();
  ignoreClicksOnMovedRows();
  // Has to stay above startTenantUi; a layer placed between the two starts after the brand's and
  // before the tenant's.
  startBranding();
  startEntryPlacement();
  startTenantUi();
  startOrderAlerts();
  installSearchDiagnostics();
  startMemberMessages();
}
