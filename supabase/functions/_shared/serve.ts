import process from 'node:process';

// Every function is a handler from request to reply. Hosted, each runs by itself; the backend that comes with the
// app imports them instead and sets the same environment.

export type Handler = (request: Request) => Promise<Response> | Response;

/** A refusal that the person may read. */
export class Refusal extends Error {
  readonly status: number;
  constructor(message: string, status = 400) {
    super(message);
    this.status = status;
  }
}

const CORS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Headers': 'authorization, apikey, content-type, x-client-info, x-region',
  'Access-Control-Allow-Methods': 'POST, OPTIONS',
};

export const json = (body: unknown, status = 200): Response => Response.json(body, { status, headers: CORS });

/** A value of the environment, empty when it isn't set. */
export const setting = (name: string): string => process.env[name] ?? '';

/** Wraps a handler in what all share, and starts it where each function runs by itself. */
export function serve(handler: Handler): Handler {
  const whole: Handler = async (request) => {
    if (request.method === 'OPTIONS') return new Response(null, { status: 204, headers: CORS });
    try {
      return await handler(request);
    } catch (error) {
      if (error instanceof Refusal) return json({ error: error.message }, error.status);
      console.error(error);
      return json({ error: 'Something went wrong. Try again later.' }, 500);
    }
  };
  const host = (globalThis as { Deno?: { serve(handler: Handler): unknown } }).Deno;
  host?.serve(whole);
  return whole;
}
