import { isExpectedApiHealthPayload } from "./api-startup";

const PROBE_TIMEOUT_MS = 1000;
const MAX_ANSWER_LENGTH = 8192;

/** Any request that demands the token and changes nothing. */
const GUARDED_PATH = "/api/shein/app-profiles";

export interface CoreHealth {
  /** Whether a Core answers; never fails. */
  isHealthy(): Promise<boolean>;
  /** False for the Core of another run, for instance one that a killed host left behind; nothing while it does not answer. */
  acceptsToken(): Promise<boolean | undefined>;
}

export function createCoreHealth({ baseUrl, localApiToken }: { baseUrl: string; localApiToken: string }): CoreHealth {
  const get = (path: string, headers?: Record<string, string>) =>
    fetch(baseUrl.replace(/\/$/, "") + path, {
      ...(headers && { headers }),
      redirect: "manual",
      signal: AbortSignal.timeout(PROBE_TIMEOUT_MS),
    });

  return {
    async isHealthy() {
      try {
        const response = await get("/health");
        if (response.status !== 200) {
          await response.body?.cancel();
          return false;
        }
        return isExpectedApiHealthPayload(JSON.parse(await readShortText(response)));
      } catch {
        return false;
      }
    },
    async acceptsToken() {
      try {
        const response = await get(GUARDED_PATH, { "X-Shein-Local-Token": localApiToken });
        await response.body?.cancel();
        return response.status !== 401 && response.status !== 403;
      } catch {
        return undefined;
      }
    },
  };
}

async function readShortText(response: Response): Promise<string> {
  const decoder = new TextDecoder();
  let text = "";
  for await (const chunk of response.body ?? []) {
    text += decoder.decode(chunk, { stream: true });
    if (text.length > MAX_ANSWER_LENGTH) throw new Error("The health answer is too long");
  }
  return text + decoder.decode();
}
