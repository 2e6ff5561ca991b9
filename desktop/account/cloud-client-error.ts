export interface CloudErrorDetails {
  statusCode?: number;
  retryable?: boolean;
  retryAfterMs?: number;
}

/** The one error of every call to the member service. Its message is a fixed sentence of ours, never the service's text. */
export class CloudClientError extends Error {
  override readonly name = "CloudClientError";
  readonly code: string;
  readonly statusCode: number;
  readonly retryable: boolean;
  readonly retryAfterMs: number;
  /** The member an account cloud command was meant for; set on failures of such commands only. */
  dataId?: string | null;

  constructor(code: string, message: string, details: CloudErrorDetails = {}) {
    super(message);
    this.code = code;
    this.statusCode = details.statusCode || 0;
    this.retryable = details.retryable === true;
    this.retryAfterMs = details.retryAfterMs || 0;
  }
}
