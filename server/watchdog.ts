import { createContext, Script } from 'node:vm';
import type { PGlite } from '@electric-sql/pglite';

/** How the embedded database leaves a statement after an ordinary error. */
const ORDINARY_EXIT = 100;
/** What frames every request and takes no time: keeping the time would cost more than it does. */
const QUICK = /^\0?(begin|commit|rollback|select set_config\('role')/;

export interface Watch {
  /** The embedded database can't go on, and only a new start brings it back. */
  onBroken?: (reason: string) => void;
  /** A statement that takes longer is cut off, which leaves the embedded database broken. */
  stuckAfterMs?: number;
}

/**
 * Notices when the embedded database has crashed or is stuck. Left alone it hides a crash and answers with no rows
 * from then on; watched, it refuses everything.
 */
export function watch(pglite: PGlite, { onBroken, stuckAfterMs }: Watch): void {
  let broken: string | undefined;
  const breaks = (reason: string) => {
    if (!broken) setImmediate(() => onBroken?.(reason));
    broken ??= reason;
  };

  const engine = pglite.Module;
  const step = engine._PostgresMainLoopOnce;
  engine._PostgresMainLoopOnce = () => {
    try {
      step();
    } catch (error) {
      const { status, message } = error as { status?: number; message: string };
      if (status !== ORDINARY_EXIT) breaks(message);
      throw error;
    }
  };

  // It computes on this thread, where no timer fires meanwhile. The time limit of a script is kept by another.
  const script = new Script('run()');
  const context = createContext();
  const inTime = (run: () => Uint8Array): Uint8Array => {
    context.run = run;
    try {
      return script.runInContext(context, { timeout: stuckAfterMs });
    } catch (error) {
      if ((error as { code?: string }).code !== 'ERR_SCRIPT_EXECUTION_TIMEOUT') throw error;
      breaks(`a statement took more than ${stuckAfterMs} ms`);
      return new Uint8Array();
    }
  };

  // A statement comes as "Query", or as "Parse" and later "Execute"; five bytes lead each message.
  let statement = '';
  const mayTakeLong = (message: Uint8Array): boolean => {
    const kind = String.fromCharCode(message[0] ?? 0);
    if (kind === 'P') statement = String.fromCharCode(...message.subarray(5, 40));
    return kind === 'Q' || (kind === 'E' && !QUICK.test(statement));
  };

  const send = pglite.execProtocolRawSync.bind(pglite);
  pglite.execProtocolRawSync = (message) => {
    if (!broken) {
      const answer = stuckAfterMs && mayTakeLong(message) ? inTime(() => send(message)) : send(message);
      if (!broken) return answer;
    }
    throw Object.assign(new Error(`The database has stopped: ${broken}`), { code: '08006' });
  };
}
