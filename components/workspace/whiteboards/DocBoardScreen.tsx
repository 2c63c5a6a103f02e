/*
 * Opens the whiteboard of a document for drawing or watching, depending on the user's role in that
 * document. openBoard finds the document, then its board, then the lines, and DocBoardScreen turns
 * each outcome into a message or an OpenBoard. There, useStrokes starts from the loaded lines, and
 * each path finished on the Board is joined with the pen set in Toolbar and passed to `draw`.
 * Viewers get no tools, and only the owner is offered Clear.
 */
import { Stack } from 'expo-router';
import { useState } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { Swatches } from '@/components/ui/Swatches';
import { touch } from '@/lib/look/a11y';
import { READABLE_WIDTH, radius, space, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { type DocRole, getLiveDoc } from '@/queries/workspace/docs';
import { getOrCreateDocBoard, listStrokes, type WhiteboardStrokeRow } from '@/queries/workspace/whiteboards';
import { Board, type Pen } from './Board';
import { BOARD_COLORS, BOARD_WIDTHS, boardSide } from './lines';
import { useStrokes } from './useStrokes';

/**
 * Shown whenever getLiveDoc yields no document, so the one text has to name both possible reasons.
 */
const NOT_FOUND = {
  icon: 'brush-outline',
  title: 'Document not found',
  body: 'It was deleted, or it is not shared with you.',
} as const;

/**
 * Has three outcomes: null without a document, an empty board id with no lines when there is no
 * board yet, and otherwise the board with its lines. The calls run one after another because each
 * depends on the result before it.
 */
async function openBoard(docId: string, me: string) {
  const doc = await getLiveDoc(docId, me);
  if (!doc) return null;
  // The flag says whether a missing board may be created. It is false for a viewer, who can
  // therefore end up without a board id and sees "No whiteboard yet".
  const boardId = await getOrCreateDocBoard(docId, doc.role !== 'view');
  return { doc, boardId, strokes: boardId ? await listStrokes(boardId) : [] };
}

/** The whiteboard of a document. */
export function DocBoardScreen({ id }: { id: string }) {
  const me = useMyUserId()!;
  const board = useLoadOnce(['whiteboard', id], () => openBoard(id, me));
  // The key on OpenBoard mounts it anew for another board, so the pen and lines of one are not
  // carried into the next.
  return (
    <Screen>
      <Stack.Screen
        options={{ title: board.data?.boardId ? `${board.data.doc.title} · whiteboard` : 'Whiteboard' }}
      />
      <Loaded load={board} failure="Could not open the whiteboard" missing={NOT_FOUND}>
        {({ doc, boardId, strokes }) =>
          boardId ? (
            <OpenBoard key={boardId} boardId={boardId} first={strokes} myRole={doc.role} me={me} />
          ) : (
            <EmptyState
              icon="brush-outline"
              title="No whiteboard yet"
              body="Someone who can edit the document has to start it first."
            />
          )
        }
      </Loaded>
    </Screen>
  );
}

function OpenBoard(props: { boardId: string; first: WhiteboardStrokeRow[]; myRole: DocRole; me: string }) {
  const { boardId, first, myRole, me } = props;
  const { width, height } = useWindowDimensions();
  const { strokes, draw, undo, confirmClear } = useStrokes(boardId, first, me);
  // The width is in units of the board's own view box, not of the screen, so a line takes up the
  // same share of the board at any size.
  const [pen, setPen] = useState<Pen>({ color: BOARD_COLORS[0], width: 6 });
  const canDraw = myRole !== 'view';
  // Without a pen, Board leaves out its touch layer, so `onLine` cannot fire for a viewer. The
  // side is worked out from a width capped at READABLE_WIDTH, which keeps the board from filling a
  // wide window. Undo needs at least one line drawn by this user, while Clear needs a line by
  // anyone.
  return (
    <Column grow style={styles.page}>
      {canDraw ? (
        <Toolbar pen={pen} onChange={setPen} />
      ) : (
        <Words kind="muted">View only: lines appear as others draw.</Words>
      )}
      <Board
        side={boardSide(Math.min(width, READABLE_WIDTH), height)}
        strokes={strokes}
        pen={canDraw ? pen : undefined}
        onLine={(path) => draw({ path, ...pen })}
      />
      {canDraw && (
        <Line gap="m">
          <Button
            small
            kind="secondary"
            label="Undo"
            accessibilityLabel="Undo my last line"
            icon="arrow-undo"
            disabled={!strokes.some(({ drawer_id }) => drawer_id === me)}
            onPress={undo}
          />
          {myRole === 'owner' && (
            <Button
              small
              kind="danger"
              label="Clear"
              accessibilityLabel="Clear the whiteboard"
              icon="trash-outline"
              disabled={!strokes.length}
              onPress={confirmClear}
            />
          )}
        </Line>
      )}
    </Column>
  );
}

/**
 * Each control copies the pen and replaces one property, so a new colour keeps the width and the
 * other way round. The dot in each button is 2 larger than the width it stands for: width 6 gives
 * a dot of 8.
 */
function Toolbar({ pen, onChange }: { pen: Pen; onChange: (pen: Pen) => void }) {
  const colors = useSurfaceColors();
  return (
    <Line wrap gap="xs" style={styles.toolbar}>
      <Swatches colors={BOARD_COLORS} value={pen.color} onChange={(color) => onChange({ ...pen, color })} />
      <View style={[styles.separator, { backgroundColor: colors.border }]} />
      {BOARD_WIDTHS.map((width) => (
        <Pressable
          key={width}
          accessibilityRole="radio"
          accessibilityLabel={`Line width ${width}`}
          aria-checked={width === pen.width}
          hitSlop={touch(4)}
          onPress={() => onChange({ ...pen, width })}
          style={[styles.width, { borderColor: width === pen.width ? colors.accent : colors.border }]}
        >
          <View
            style={{
              width: width + 2,
              height: width + 2,
              borderRadius: radius.full,
              backgroundColor: colors.text,
            }}
          />
        </Pressable>
      ))}
    </Line>
  );
}

/**
 * A radius of 16 is half of 32 and makes the button round. The border counts towards the 32, so 28
 * are left inside, enough for the dot of a line width up to 26.
 */
const styles = StyleSheet.create({
  page: { alignItems: 'center', justifyContent: 'center' },
  toolbar: { justifyContent: 'center' },
  separator: { width: 1, height: 24, marginHorizontal: space.xs },
  width: {
    width: 32,
    height: 32,
    borderRadius: 16,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
