import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useWrite } from '@/components/ui/load/useWrite';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { uuid } from '@/platform/random';
import {
  addStroke,
  clearBoard,
  deleteStroke,
  listStrokes,
  subscribeToBoard,
  type WhiteboardStrokeRow,
} from '@/queries/workspace/whiteboards';

type Stroke = WhiteboardStrokeRow & { isSaving?: boolean };
type Change = (strokes: Stroke[]) => Stroke[];

const adding =
  (stroke: Stroke): Change =>
  (strokes) =>
    strokes.some(({ id }) => id === stroke.id)
      ? strokes.map((held) => (held.id === stroke.id ? stroke : held))
      : [...strokes, stroke];

const removing =
  (strokeId: string): Change =>
  (strokes) =>
    strokes.some(({ id }) => id === strokeId) ? strokes.filter(({ id }) => id !== strokeId) : strokes;

/** The lines of an open board, mine at once and those of others as they come. */
export function useStrokes(boardId: string, first: WhiteboardStrokeRow[], me: string) {
  const [strokes, setStrokes] = useState<Stroke[]>(first);
  const { write } = useWrite();
  /** What happened since the newest read began, which its answer may not hold. */
  const sinceRead = useRef<Change[] | null>(null);

  function apply(change: Change) {
    sinceRead.current?.push(change);
    setStrokes(change);
  }

  async function readAgain() {
    const since: Change[] = [];
    sinceRead.current = since;
    // What shows stays when it fails; the line is down then, and is read again when it is back.
    const read = await listStrokes(boardId).catch(() => null);
    if (sinceRead.current !== since) return;
    sinceRead.current = null;
    if (!read) return;
    setStrokes((held) => {
      const unsaved = held.filter(({ isSaving }) => isSaving).map(adding);
      return [...since, ...unsaved].reduce<Stroke[]>((all, change) => change(all), read);
    });
  }

  const onChange = useEffectEvent(apply);
  const onListening = useEffectEvent(readAgain);
  useEffect(
    () =>
      subscribeToBoard(boardId, {
        onInsert: (stroke) => onChange(adding(stroke)),
        onDelete: (strokeId) => onChange(removing(strokeId)),
        onListening: () => onListening(),
      }),
    [boardId],
  );

  async function draw(line: Pick<Stroke, 'path' | 'color' | 'width'>) {
    const stroke = { id: uuid(), drawer_id: me, ...line };
    apply(adding({ ...stroke, isSaving: true }));
    const saved = await write('Could not save that line', () => addStroke(boardId, stroke), {
      key: stroke.id,
    });
    if (!saved) {
      apply(removing(stroke.id));
      // Only the answer may have been lost, and then the others see the line.
      return readAgain();
    }
    // Only while it still waits: its echo may have come first, and it may have been undone since.
    const settle: Change = (all) => all.map((held) => (held.id === stroke.id ? stroke : held));
    sinceRead.current?.push(adding(stroke));
    setStrokes(settle);
  }

  async function undo() {
    const last = strokes.filter(({ drawer_id, isSaving }) => drawer_id === me && !isSaving).at(-1);
    if (!last) return;
    apply(removing(last.id));
    if (await write('Could not undo', () => deleteStroke(last.id), { key: `undo ${last.id}` })) return;
    apply(adding(last));
    readAgain();
  }

  async function confirmClear() {
    if (!(await confirmDestructive('Clear the whiteboard?', 'Every line is removed for everyone.', 'Clear')))
      return;
    await write('Could not clear it', () => clearBoard(boardId));
    readAgain();
  }

  return { strokes, draw, undo, confirmClear };
}
