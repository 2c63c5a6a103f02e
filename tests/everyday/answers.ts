/*
 * Awaits a write and checks only its `error`: set means refused, null means allowed.
 */
import { expect } from 'vitest';

type Write = PromiseLike<{ error: unknown }>;

export const refused = async (write: Write) => expect((await write).error).not.toBeNull();
export const allowed = async (write: Write) => expect((await write).error).toBeNull();
