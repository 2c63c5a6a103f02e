/*
 * Reads, saves, shares and watches documents that several people edit. Reading adds the role of
 * the person asking, worked out from the owner and the collaborator rows that come along. A save
 * names the `updated_at` it began from, and its answer carries the one to use next. Saves by
 * others arrive through a channel in the same `DocVersion` shape, so both can be handled alike.
 */
import { changed, created, made, unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import { appLink } from '@/lib/navigation/links';

export type DocPermission = 'edit' | 'view';
export type DocRole = 'owner' | DocPermission;

/** A document as one save left it. */
export interface DocVersion {
  title: string;
  body_md: string;
  /** What the next save names as its base. */
  updated_at: string;
  last_edited_by: string | null;
}

interface LiveDocCollaboratorRow {
  user_id: string;
  permission: DocPermission;
}

export interface LiveDocRow extends DocVersion {
  id: string;
  owner_id: string;
  collaborators: LiveDocCollaboratorRow[];
  /** Mine. */
  role: DocRole;
}

export interface DocRevisionRow {
  id: string;
  editor_id: string | null;
  patch: { title: string; body: string; restored_from: string | null };
  created_at: string;
}

export type ListedDoc = Omit<LiveDocRow, 'body_md'> & { first_line: string };

/**
 * The word before the colon renames the joined rows; `withRole` and the ordering in `getLiveDoc`
 * rely on that name.
 */
const LIVE_DOC_COLUMNS =
  'id, owner_id, title, updated_at, last_edited_by, collaborators:live_doc_collaborators(user_id, permission)';
const MOST_DOCS = 200;
const MOST_REVISIONS = 50;

export const docLink = (docId: string) => appLink(`/docs/${docId}`);

type ReadDoc = {
  owner_id: string;
  collaborators: { user_id: string; permission: string }[];
};

/**
 * Being the owner outranks a collaborator row. Who is neither gets "view", so a role is present in
 * every case. The permission is narrowed from a plain string without a check.
 */
function withRole<Doc extends ReadDoc>(doc: Doc, me: string) {
  const collaborators = doc.collaborators as LiveDocCollaboratorRow[];
  const mine = collaborators.find(({ user_id }) => user_id === me);
  const role: DocRole = doc.owner_id === me ? 'owner' : (mine?.permission ?? 'view');
  return { ...doc, collaborators, role };
}

/** My own and those shared with me, the last saved first. */
export async function listMyDocs(me: string): Promise<ListedDoc[]> {
  // A function, because filters add up on a query: `eq` and `neq` for the same person on a shared
  // one would match nothing.
  const latest = () =>
    supabase
      .from('live_documents')
      .select(`${LIVE_DOC_COLUMNS}, first_line`)
      .order('updated_at', { ascending: false })
      .limit(MOST_DOCS);
  // Apart, so that what others share never pushes my own out.
  const lists = await Promise.all([
    unwrap(latest().eq('owner_id', me)),
    unwrap(latest().neq('owner_id', me)),
  ]);
  // Each list arrives sorted, but the two joined are not. Up to 400 documents can come back, 200
  // from each.
  return lists
    .flat()
    .sort((a, b) => Date.parse(b.updated_at) - Date.parse(a.updated_at))
    .map((doc) => withRole(doc, me));
}

export async function getLiveDoc(docId: string, me: string): Promise<LiveDocRow | null> {
  // A document that isn't found gives `null` instead of an error, and `withRole` is then skipped.
  const doc = await unwrap(
    supabase
      .from('live_documents')
      .select(`${LIVE_DOC_COLUMNS}, body_md`)
      .eq('id', docId)
      .order('created_at', { referencedTable: 'collaborators' })
      .maybeSingle(),
  );
  return doc && withRole(doc, me);
}

/**
 * The caller picks the id, so it is known before the answer comes. A title of blanks is stored as
 * "Untitled".
 */
export const createLiveDoc = (title: string, id: string) =>
  created(id, supabase.from('live_documents').insert({ id, title: title.trim() || 'Untitled' }));

/**
 * A delete that matches no row is no error to the database; the ids it returns show whether
 * something was removed.
 */
export const deleteLiveDoc = (docId: string) =>
  changed(supabase.from('live_documents').delete().eq('id', docId).select('id'));

export interface DocSave {
  title: string;
  body: string;
  /** The `updated_at` of the version that this text began from. */
  base: string;
  restoredFrom?: string;
  /** Stores it over a newer version too. */
  force?: boolean;
}

type SaveAnswer = Omit<DocVersion, 'body_md'> & { status: 'saved' | 'conflict'; body: string };

/** Answers with what is stored now: this text, or on a conflict the newer one of somebody else. */
export async function saveLiveDoc(docId: string, { title, body, base, restoredFrom, force }: DocSave) {
  // Left undefined, `restoredFrom` and `force` drop out of the JSON request, and the database
  // function falls back on its own defaults.
  const answer = await unwrap(
    supabase.rpc('save_live_doc', {
      p_doc: docId,
      p_title: title,
      p_body: body,
      p_base: base,
      p_restored_from: restoredFrom,
      p_force: force,
    }),
  );
  // A conflict does not throw, so a caller has to look at `status` before treating `stored` as its
  // own text.
  const { status, body: body_md, ...rest } = answer as SaveAnswer;
  return { status, stored: { ...rest, body_md } satisfies DocVersion };
}

export async function listRevisions(docId: string): Promise<DocRevisionRow[]> {
  const revisions = await unwrap(
    supabase
      .from('live_doc_revisions')
      .select('id, editor_id, patch, created_at')
      .eq('document_id', docId)
      .order('created_at', { ascending: false })
      .limit(MOST_REVISIONS),
  );
  // The shape of `patch` is only asserted, so the type must be kept in step with what the database
  // holds.
  return revisions.map((revision) => ({ ...revision, patch: revision.patch as DocRevisionRow['patch'] }));
}

export const addCollaborator = (docId: string, userId: string, permission: DocPermission) =>
  made(supabase.from('live_doc_collaborators').insert({ document_id: docId, user_id: userId, permission }));

export const setCollaboratorPermission = (docId: string, userId: string, permission: DocPermission) =>
  changed(
    supabase
      .from('live_doc_collaborators')
      .update({ permission })
      .match({ document_id: docId, user_id: userId })
      .select('user_id'),
  );

/** By the owner, or by that person, to leave. */
export const removeCollaborator = (docId: string, userId: string) =>
  changed(
    supabase
      .from('live_doc_collaborators')
      .delete()
      .match({ document_id: docId, user_id: userId })
      .select('user_id'),
  );

/** Every save, my own too. `onListening` is the time to read what was saved while nobody listened. */
export function subscribeToDoc(
  docId: string,
  onSave: (version: DocVersion) => void,
  onListening: () => void,
) {
  // Only updates are listened for, so a deleted document calls nothing. `onListening` runs at each
  // SUBSCRIBED status and must bear being called again.
  const channel = freshChannel(`live-doc-${docId}`)
    .on<DocVersion>(
      'postgres_changes',
      { event: 'UPDATE', schema: 'public', table: 'live_documents', filter: `id=eq.${docId}` },
      ({ new: { title, body_md, updated_at, last_edited_by } }) =>
        onSave({ title, body_md, updated_at, last_edited_by }),
    )
    .subscribe((status) => status === 'SUBSCRIBED' && onListening());
  // The caller has to run this when it stops watching, or the channel stays open.
  return () => closeChannel(channel);
}
