import type { DocVersion } from '@/queries/workspace/docs';

export interface DocText {
  title: string;
  body: string;
}

export interface Editing {
  /** The version that the typing began from. */
  saved: DocVersion;
  typed: DocText;
  /** A later version, which waits because it would replace unsaved typing. */
  newer: DocVersion | null;
}

const textOf = ({ title, body_md }: DocVersion): DocText => ({ title, body: body_md });

const isLater = (a: DocVersion, b: DocVersion) => Date.parse(a.updated_at) > Date.parse(b.updated_at);

/** Shows this version, whatever was typed. */
export const takeOver = (version: DocVersion): Editing => ({
  saved: version,
  typed: textOf(version),
  newer: null,
});

export const hasUnsaved = ({ saved, typed }: Editing) =>
  typed.title !== saved.title || typed.body !== saved.body_md;

/** Whether this is what the backend makes of that text. */
export const holds = (version: DocVersion, { title, body }: DocText) =>
  version.body_md === body && version.title === (title.trim() || 'Untitled');

/** A version has come from elsewhere. */
export function received(state: Editing, version: DocVersion): Editing {
  if (!isLater(version, state.newer ?? state.saved)) return state;
  return hasUnsaved(state) ? { ...state, newer: version } : takeOver(version);
}

/** My own save was stored. `before` is what the fields held when it left: what was typed since then stays. */
export function stored(state: Editing, version: DocVersion, before: DocText): Editing {
  const { typed, saved, newer } = state;
  // Somebody's later save overtook the answer, and shows already.
  if (isLater(saved, version)) return state;
  const next = {
    saved: version,
    typed: {
      title: typed.title === before.title ? version.title : typed.title,
      body: typed.body === before.body ? version.body_md : typed.body,
    },
    newer: null,
  };
  return newer ? received(next, newer) : next;
}
