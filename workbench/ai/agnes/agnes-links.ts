/** Pages of the provider's web site, all set here. */
const SITE = "https://agnes.example";

export const AGNES_LINKS = {
  home: SITE,
  console: `${SITE}/console`,
  quickStart: `${SITE}/docs/quick-start`,
  plans: `${SITE}/docs/token-plan`,
} as const;
