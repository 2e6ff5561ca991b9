const DISABLED_FEATURES = [
  // The page's own file address may call the local service, and no question about that appears.
  "LocalNetworkAccessChecks",
  "Translate",
  "MediaRouter",
  "AutofillServerCommunication",
  // The close guard relies on the question before every unload.
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "AvoidCorsURLLoaderRestartOnRedirect",
  "HttpsUpgrades",
  "HttpsFirstBalancedModeAutoEnable",
  "PaintHolding",
  "OptimizationHints",
  "NetworkTimeServiceQuerying",
  "PreconnectToSearch",
];

/** Makes a browser the quiet frame of one page: no questions, no services and no traffic of its own. */
export function browserSwitches(headless: boolean): string[] {
  return [
    "--remote-debugging-pipe",
    "--lang=zh-CN",
    "--no-proxy-server",
    // Without it no module loads from a file, so no screen either. What the page may read is in its own policy.
    "--allow-file-access-from-files",
    `--disable-features=${DISABLED_FEATURES.join(",")}`,
    // The host follows the console and its places in the scripts. Without this the browser reads each script twice for them.
    "--js-flags=--no-enable-lazy-source-positions",
    "--autoplay-policy=no-user-gesture-required",
    "--no-first-run",
    "--no-default-browser-check",
    "--no-service-autorun",
    "--disable-search-engine-choice-screen",
    "--disable-background-networking",
    "--disable-component-update",
    "--disable-component-extensions-with-background-pages",
    "--disable-default-apps",
    "--disable-extensions",
    "--disable-field-trial-config",
    "--disable-sync",
    "--disable-breakpad",
    "--disable-dev-shm-usage",
    "--metrics-recording-only",
    "--password-store=basic",
    "--use-mock-keychain",
    // The host watches over the page by itself, also while its window is covered.
    "--disable-hang-monitor",
    "--disable-background-timer-throttling",
    "--disable-backgrounding-occluded-windows",
    "--disable-renderer-backgrounding",
    "--disable-back-forward-cache",
    "--disable-ipc-flooding-protection",
    "--disable-popup-blocking",
    "--disable-prompt-on-repost",
    "--edge-skip-compat-layer-relaunch", // which would lose the pipes
    ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
    // Without the last one the screen that is not there has 800 pixels, less than the smallest window.
    ...(headless ? ["--headless", "--hide-scrollbars", "--mute-audio", "--screen-info={1600x1000}"] : []),
  ];
}
