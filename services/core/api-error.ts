/** A refusal whose detail the page shows as it is: a finished Chinese sentence. */
export class ApiError extends Error {
  constructor(
    readonly status: number,
    readonly detail: string,
  ) {
    super(detail);
  }
}

export function refuse(status: number, detail: string): never {
  throw new ApiError(status, detail);
}

export function found<T>(value: T | undefined, detail: string): T {
  return value ?? refuse(404, detail);
}
