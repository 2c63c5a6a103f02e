/** An answer that isn't a success, as the hosted service words it. */
export class ApiError extends Error {
  readonly status: number;
  readonly code: string;
  constructor(status: number, code: string, message: string) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

export type Body = Record<string, unknown>;

/** The body as an object; an empty one counts as `{}`. */
export async function readBody(request: Request): Promise<Body> {
  const text = await request.text();
  try {
    const body: unknown = JSON.parse(text || '{}');
    if (body && typeof body === 'object' && !Array.isArray(body)) return body as Body;
  } catch {
    // Refused below, like JSON that is no object.
  }
  throw new ApiError(400, 'bad_json', 'Could not parse request body as JSON');
}
