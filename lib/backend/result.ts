export interface Refusal {
  message: string;
  code?: string;
}

type Answer = { data: unknown; error: Refusal | null };
type DataOf<A extends Answer> =
  Extract<A, { error: null }> extends never ? A['data'] : Extract<A, { error: null }>['data'];

/** What the backend refused, or the line didn't carry. */
export class BackendError extends Error {
  readonly code: string | undefined;

  constructor({ message, code }: Refusal) {
    super(message);
    this.code = code;
  }
}

/** The data of an answer; an error is thrown. For readers, so that a failure can't pass for an empty list. */
export async function unwrap<A extends Answer>(request: PromiseLike<A>): Promise<DataOf<A>> {
  const { data, error } = await request;
  if (error) throw new BackendError(error);
  return data as DataOf<A>;
}

const UNCHANGED = 'It is no longer there, or you may not change it.';

/**
 * For an update or a delete, asked with `.select('id')`. Row rules refuse by changing nothing, without an error:
 * here that is one.
 */
export async function changed<Row>(
  request: PromiseLike<{ data: Row[] | null; error: Refusal | null }>,
  message = UNCHANGED,
): Promise<{ data: Row[]; error: Refusal | null }> {
  const { data, error } = await request;
  if (error || data?.length) return { data: data ?? [], error };
  return { data: [], error: { message, code: 'unchanged' } };
}

/** Whether a write was refused because its row is no longer there, or no longer mine to change. */
export const isGone = (error: unknown) =>
  ['unchanged', 'PT404'].includes((error as Partial<Refusal> | null)?.code ?? '');

const isIdTaken = (error: Refusal | null) => error?.code === '23505' && error.message.includes('_pkey');

/** For an insert with an id made here: that the id is taken means that an earlier try arrived. */
export async function made(
  request: PromiseLike<{ error: Refusal | null }>,
): Promise<{ data: null; error: Refusal | null }> {
  const { error } = await request;
  return { data: null, error: isIdTaken(error) ? null : error };
}

/**
 * `made` for an insert asked with `.select('id').single()`; without an `id` the backend makes one. A form that keeps
 * its id while it is typed on brings `amend`, which writes over what an earlier try has left.
 */
export async function madeRow(
  id: string | undefined,
  request: PromiseLike<{ data: { id: string } | null; error: Refusal | null }>,
  amend?: (id: string) => PromiseLike<{ error: Refusal | null }>,
): Promise<{ data: { id: string }; error: null } | { data: null; error: Refusal }> {
  const answer = await request;
  const error = id && isIdTaken(answer.error) ? (await amend?.(id))?.error : answer.error;
  return error ? { data: null, error } : { data: { id: id ?? answer.data!.id }, error: null };
}

/** The same for something that is opened once it is made: gives its id, or throws. */
export const created = (id: string, request: PromiseLike<{ error: Refusal | null }>) =>
  unwrap(made(request)).then(() => ({ id }));

/** The words of whatever was thrown or answered as an error. */
export function messageOf(error: unknown): string {
  const message = typeof error === 'object' && error && 'message' in error ? error.message : error;
  return String(message ?? '');
}

/** An id in an address that is none: the backend refuses to compare it, but it only means "not found". */
export const isMalformedId = (error: unknown) =>
  error instanceof BackendError && error.code === '22P02' && error.message.includes('uuid');

/** For a screen, around a reader that serves a store too and therefore answers `null` when it failed. */
export async function orFail<T>(reading: Promise<T | null>): Promise<T> {
  const value = await reading;
  if (value === null) throw new BackendError({ message: 'It could not be read.' });
  return value;
}
