import { readPages } from '@/lib/backend/pages';
import { changed, unwrap } from '@/lib/backend/result';
import { closeChannel, freshChannel, supabase } from '@/lib/backend/supabase';
import { eventsOf, type LiveEvent } from '@/queries/liveEvents';

/** A board is this many units wide and high, on every screen. */
export const BOARD_SIZE = 1000;

export interface WhiteboardStrokeRow {
  id: string;
  drawer_id: string;
  /** x, y, x, y, … */
  path: number[];
  color: string | null;
  width: number;
}

const findBoard = (docId: string) =>
  unwrap(supabase.from('shared_whiteboards').select('id').eq('document_id', docId).maybeSingle());

/** The id of a document's board; `null` when it has none and I may not start one. */
export async function getOrCreateDocBoard(docId: string, mayCreate: boolean): Promise<string | null> {
  const found = await findBoard(docId);
  if (found || !mayCreate) return found?.id ?? null;
  const { data, error } = await supabase
    .from('shared_whiteboards')
    .insert({ document_id: docId })
    .select('id')
    .single();
  // Somebody else may have started it at the same moment.
  const board = data ?? (await findBoard(docId));
  if (!board) throw error;
  return board.id;
}

/** In the order in which they were drawn. */
export async function listStrokes(boardId: string): Promise<WhiteboardStrokeRow[]> {
  const { data, error } = await readPages((from, to) =>
    supabase
      .from('whiteboard_strokes')
      .select('id, drawer_id, path, color, width')
      .eq('whiteboard_id', boardId)
      .order('drawn_at')
      .order('id')
      .range(from, to),
  );
  if (error) throw error;
  return data.map((stroke) => ({ ...stroke, path: stroke.path as number[] }));
}

/** The line brings its own id, so that its echo is known for what it is. */
export const addStroke = (boardId: string, stroke: WhiteboardStrokeRow) =>
  supabase.from('whiteboard_strokes').insert({ whiteboard_id: boardId, ...stroke });

export const deleteStroke = (strokeId: string) =>
  changed(supabase.from('whiteboard_strokes').delete().eq('id', strokeId).select('id'));

export const clearBoard = (boardId: string) =>
  supabase.from('whiteboard_strokes').delete().eq('whiteboard_id', boardId);

interface BoardListeners {
  onInsert(stroke: WhiteboardStrokeRow): void;
  /** Of any board: a removal tells the line's id and nothing else. */
  onDelete(strokeId: string): void;
  /** The time to read what was drawn while nobody listened. */
  onListening(): void;
}

export function subscribeToBoard(boardId: string, { onInsert, onDelete, onListening }: BoardListeners) {
  const strokes = { schema: 'public', table: 'whiteboard_strokes' };
  const channel = freshChannel(`board-${boardId}`)
    .on<WhiteboardStrokeRow>(
      'postgres_changes',
      { ...strokes, event: 'INSERT', filter: `whiteboard_id=eq.${boardId}` },
      (change) => onInsert(change.new),
    )
    .on<LiveEvent>('postgres_changes', eventsOf(boardId), ({ new: { kind, detail } }) => {
      if (kind === 'whiteboard_strokes') for (const { id } of detail) onDelete(id);
    })
    .subscribe((status) => status === 'SUBSCRIBED' && onListening());
  return () => closeChannel(channel);
}
