/** A refusal whose detail the page shows as it is: a finished Chinese sentence. */
export class ApiError extends Error {
  constructor(
    readonly status: number,
    readonly detail: string,
  ) {
    super(detail);
  }

  /** The answer's JSON. */
  get body(): object {
    return { detail: this.detail };
  }
}

/** A refusal of one field, in the form in which the Core's validation reports it. */
export class FieldError extends ApiError {
  constructor(sentence: string) {
    super(422, sentence);
  }

  override get body(): object {
    return { detail: [{ msg: `Value error, ${this.detail}` }] };
  }
}

export function refuse(status: number, detail: string): never {
  throw new ApiError(status, detail);
}

export function found<T>(value: T | undefined, detail: string): T {
  return value ?? refuse(404, detail);
}
