// Tells the Core how a search went in lengths, counts and times; what was typed never leaves the page.

declare global {
  interface Window {
    __CORVEL_SEARCH_DIAGNOSTICS__?: boolean;
  }
}

const REPORT_URL = "http://127.0.0.1:17891/api/support/search-diagnostics";
/**
 * A request that starts later than this after the search is no longer linked to it.
 */
const INTERACTION_MS = 10_000;
const REQUESTS_PER_ENDPOINT = 3;
const MAX_INPUTS = 12;
/**
 * Compared with the declared content length only; an answer that declares none is read.
 */
const MAX_READ_BYTES = 2 * 1024 * 1024;
const MAX_LENGTH = 20_000;
const MAX_DURATION_MS = 300_000;

const PAGE_WORDS = [
  "products",
  "publish",
  "heat-maps",
  "shein-stores",
  "shein-products",
  "orders",
  "shein-orders",
  "tasks",
];

/**
 * Matched against the whole path, without the query. The values are the names that appear in the
 * reports.
 */
const ENDPOINTS: Readonly<Record<string, string>> = {
  "/api/products": "products",
  "/api/catalog-management/products": "tagged-products",
  "/api/shein/publish/records": "publish-records",
  "/api/account-cloud/history": "cloud-history",
  "/api/heat-maps": "heat-maps",
  "/api/shein/orders": "orders",
  "/api/tasks/page": "tasks",
};

/**
 * The order decides: the first of these fields with text wins, and the address comes before the
 * body.
 */
const KEYWORD_FIELDS = ["search", "keyword", "q", "title", "sku", "spu_name", "supplier_code"];

interface Interaction {
  id: string;
  page: string;
  startedAt: number;
  /**
   * The live elements, not their text: their values are read anew for each request.
   */
  inputs: readonly HTMLInputElement[];
  /**
   * Number of requests already recorded for each endpoint name.
   */
  recorded: Map<string, number>;
}

const cappedLength = (text: string) => Math.min(text.trim().length, MAX_LENGTH);
/**
 * Fractions, negative numbers and numeric strings are refused.
 */
const isCount = (value: unknown): value is number => Number.isInteger(value) && Number(value) >= 0;

/**
 * "#/products?x=1" gives "products". An unlisted word becomes "other", so no free text from the
 * address gets into a report.
 */
function pageWord(hash: string): string {
  const word = /^#\/([^/?]*)/.exec(hash)?.[1] ?? "";
  return PAGE_WORDS.includes(word) ? word : "other";
}

function endpointOf(path: string): string | undefined {
  if (/^\/api\/shein\/stores\/[^/]+\/products\/search$/.test(path)) return "store-products";
  return Object.hasOwn(ENDPOINTS, path) ? ENDPOINTS[path] : undefined;
}

/**
 * Collects the address's values first, then those of a JSON body, and returns the first that is
 * not blank, trimmed. An empty string means that no keyword was found.
 */
function keywordOf(address: URL, body: unknown): string {
  const candidates = KEYWORD_FIELDS.map((field) => address.searchParams.get(field) ?? "");
  if (typeof body === "string") {
    try {
      // The text "null" is valid JSON, hence the optional access below.
      const fields = JSON.parse(body) as Record<string, unknown> | null;
      for (const field of KEYWORD_FIELDS) {
        const value = fields?.[field];
        if (typeof value === "string") candidates.push(value);
      }
    } catch {
      // A body that is no JSON carries no keyword.
    }
  }
  return (candidates.find((candidate) => candidate.trim()) ?? "").trim();
}

/**
 * Looks for the inputs that belong to the search: those of the nearest toolbar, form or card, or
 * else those of a close ancestor.
 */
function observedInputs(source: Element): HTMLInputElement[] {
  let scope: Element | null = source.closest(".table-page-toolbar, form, .ant-card-body");
  if (!scope) {
    scope = source.parentElement;
    // Climbs at most three levels above the parent and stops at the first element that holds an
    // input. If none does, the list is empty.
    for (let level = 0; level < 3 && scope && !scope.querySelector("input"); level += 1) scope = scope.parentElement;
  }
  const inputs = scope?.querySelectorAll<HTMLInputElement>("input, textarea") ?? [];
  // offsetParent is null for inputs that are not displayed, for example under display: none.
  return [...inputs]
    .filter(
      (input) =>
        !["password", "hidden", "checkbox", "radio"].includes(input.type) &&
        input.offsetParent !== null &&
        !input.closest(".ant-select"),
    )
    .slice(0, MAX_INPUTS);
}

/**
 * Decides whether an event begins a search: Enter in an input whose placeholder speaks of
 * searching, or a click on an enabled button with exactly such a caption.
 */
function searchStart(event: Event): { source: Element; kind: "click" | "enter" } | undefined {
  if (!(event.target instanceof Element)) return undefined;
  if (event instanceof KeyboardEvent) {
    const { target } = event;
    const searches =
      event.key === "Enter" &&
      target instanceof HTMLInputElement &&
      target.type !== "password" &&
      /搜索|查询/.test(target.placeholder);
    return searches ? { source: target, kind: "enter" } : undefined;
  }
  // The click may land on an icon or a span inside the button.
  const button = event.target.closest("button");
  // The caption may be spaced out: "搜 索" has to count as "搜索".
  const caption = button?.textContent?.replace(/\s+/g, "") ?? "";
  return button && !button.disabled && /^(?:搜索|查询)$/.test(caption) ? { source: button, kind: "click" } : undefined;
}

export function installSearchDiagnostics(): void {
  if (window.__CORVEL_SEARCH_DIAGNOSTICS__) return;
  window.__CORVEL_SEARCH_DIAGNOSTICS__ = true;

  // Bound before window.fetch is replaced below, so reports and passed-on requests go to the
  // former fetch and not through the wrapper.
  const passOn = window.fetch.bind(window);
  let active: Interaction | undefined;

  const report = (record: object) => {
    passOn(REPORT_URL, {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify(record),
    }).catch(() => undefined); // Diagnostics never disturb the screens.
  };

  const start = (event: Event) => {
    const search = searchStart(event);
    if (!search) return;
    // A new search replaces the previous one, and with it the counts per endpoint.
    active = {
      id: crypto.randomUUID(),
      page: pageWord(window.location.hash),
      startedAt: Date.now(),
      inputs: observedInputs(search.source),
      recorded: new Map(),
    };
    report({
      interaction: active.id,
      event: search.kind,
      page: active.page,
      input_lengths: active.inputs.map((input) => cappedLength(input.value)),
    });
  };
  // The capture phase runs before the handlers of the button or input, so the search is already
  // known when they send their request, and they cannot stop the event from arriving here.
  document.addEventListener("click", start, true);
  document.addEventListener("keydown", start, true);

  /** The common part of a request's records, or none when the request is not to be observed. */
  const observe = (target: RequestInfo | URL, init?: RequestInit): object | undefined => {
    const interaction = active;
    if (!interaction || Date.now() - interaction.startedAt > INTERACTION_MS) return undefined;
    const text = target instanceof Request ? target.url : String(target);
    if (!URL.canParse(text, window.location.href)) return undefined;
    const address = new URL(text, window.location.href);
    const endpoint = endpointOf(address.pathname);
    const recorded = endpoint ? (interaction.recorded.get(endpoint) ?? 0) : 0;
    if (!endpoint || recorded >= REQUESTS_PER_ENDPOINT) return undefined;
    // Counted when the request starts, so parallel and failing requests use up the allowance too.
    interaction.recorded.set(endpoint, recorded + 1);

    const keyword = keywordOf(address, init?.body);
    // Read now, since the text may have changed since the search began. Without a keyword the
    // request matches when every observed input is blank.
    const values = interaction.inputs.map((input) => input.value.trim());
    return {
      interaction: interaction.id,
      page: interaction.page,
      input_lengths: values.map(cappedLength),
      endpoint,
      keyword_length: cappedLength(keyword),
      keyword_present: keyword !== "",
      matches_visible_input: keyword ? values.includes(keyword) : values.every((value) => !value),
    };
  };

  window.fetch = async (target, init) => {
    const common = observe(target, init);
    if (!common) return passOn(target, init);
    const startedAt = performance.now();
    const duration = () => ({ duration_ms: Math.min(Math.round(performance.now() - startedAt), MAX_DURATION_MS) });
    try {
      const response = await passOn(target, init);
      const answered = { ...common, event: "response", status: response.status };
      // Taken before the body is read for counting, so that the reading does not lengthen the
      // reported time.
      const elapsed = duration();
      // Not awaited, so the caller need not wait. An answer over the size limit, or one that is no
      // JSON, is reported without counts and duration.
      countRows(response).then(
        (counts) => report(counts ? { ...answered, ...counts, ...elapsed } : answered),
        () => report(answered),
      );
      return response;
    } catch (error) {
      // A signal aborted with a reason of its own rejects with that reason, not with an
      // AbortError, so the signal is asked first.
      const aborted = Boolean(init?.signal?.aborted) || (error instanceof DOMException && error.name === "AbortError");
      report({ ...common, event: "failure", aborted, ...duration() });
      throw error;
    }
  };
}

/** Reads a copy, so that the caller has the answer at once and untouched. */
async function countRows(response: Response) {
  if (Number(response.headers.get("content-length") ?? 0) > MAX_READ_BYTES) return undefined;
  // The copy is made before this function first waits, and so before the caller receives the
  // response and can consume its body.
  const value = (await response.clone().json()) as { total?: unknown; items?: unknown; records?: unknown } | null;
  // The rows are the answer itself or its items or records, whichever is an array first. A bare
  // array of two gives a total of null and two returned.
  const rows = [value, value?.items, value?.records].find(Array.isArray);
  return { total: isCount(value?.total) ? value.total : null, returned: rows ? rows.length : null };
}
