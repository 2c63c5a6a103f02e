/*
 * Draws a sheet with a grid of emojis and, for a folder that already exists, a row of colours. It
 * keeps no state of its own: what is selected comes in through the props, and a tap is passed
 * straight to the parent's callbacks. The selection therefore moves once the parent hands down new
 * values.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { radius, space, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { type ChatFolder, FOLDER_COLORS, FOLDER_EMOJIS } from '@/queries/inbox/folders';

/** Chooses the emoji of a folder, and the colour of one that exists. */
export function FolderIconSheet(props: {
  visible: boolean;
  /** `null` for the folder that is being made. */
  folder: ChatFolder | null;
  /**
   * The current choice, which decides the marked cell. It is separate from `folder` because a
   * folder still being made has no object to read it from; for an existing folder, too, the mark
   * follows this prop and not `folder.emoji`. `null` marks the "No icon" cell.
   */
  emoji: string | null;
  /**
   * Receives `null` from the last cell of the grid, which stands for no icon.
   */
  onEmoji: (emoji: string | null) => void;
  /**
   * Called with an entry of `FOLDER_COLORS`, and just for an existing folder, as the colours are
   * not drawn when `folder` is `null`.
   */
  onColor: (color: string) => void;
  /**
   * Runs from the sheet itself and from the "Done" button. Picking an emoji or a colour does not
   * call it, so several choices can be tried while the sheet is open.
   */
  onClose: () => void;
}) {
  const { visible, folder, emoji, onEmoji, onColor, onClose } = props;
  const theme = useTheme();
  const colors = useSurfaceColors();
  // Changes colours alone. The cells already have a transparent border of the same width, so
  // marking one does not shift its content.
  const chosen = { backgroundColor: theme.purpleTint, borderColor: theme.purple };
  return (
    <Sheet visible={visible} onClose={onClose} style={styles.sheet}>
      <Text style={[styles.title, { color: colors.text }]}>
        {folder ? `Icon for ${folder.name}` : 'Icon for the new folder'}
      </Text>
      <View style={styles.grid}>
        {[...FOLDER_EMOJIS, null].map((choice) => (
          <Pressable
            key={choice ?? 'none'}
            onPress={() => onEmoji(choice)}
            accessibilityRole="button"
            accessibilityLabel={choice ? `Icon ${choice}` : 'No icon'}
            aria-selected={choice === emoji}
            style={[styles.cell, choice === emoji && chosen]}
          >
            {choice ? (
              <Text style={styles.emoji}>{choice}</Text>
            ) : (
              <Ionicons name="close" size={20} color={colors.muted} />
            )}
          </Pressable>
        ))}
      </View>
      {folder && (
        <>
          <Text style={[styles.heading, { color: colors.muted }]}>Colour</Text>
          <View style={styles.dots}>
            {FOLDER_COLORS.map((color) => (
              <Pressable
                key={color}
                onPress={() => onColor(color)}
                accessibilityRole="button"
                accessibilityLabel={`Colour ${color}`}
                aria-selected={folder.color === color}
                style={[
                  styles.dot,
                  { backgroundColor: color },
                  folder.color === color && { borderColor: colors.text, borderWidth: 3 },
                ]}
              />
            ))}
          </View>
        </>
      )}
      <Button label="Done" onPress={onClose} style={styles.done} />
    </Sheet>
  );
}

/**
 * A colour dot is a circle, 32 wide with a radius of 16. The 3 wide border of the selected one is
 * drawn inside that size, leaving 26 of the colour visible without moving its neighbours.
 */
const styles = StyleSheet.create({
  sheet: { paddingHorizontal: space.l },
  title: { fontSize: 17, fontWeight: '700', marginBottom: space.m },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  cell: {
    width: 46,
    height: 46,
    borderRadius: radius.m,
    borderWidth: 1.5,
    borderColor: 'transparent',
    alignItems: 'center',
    justifyContent: 'center',
  },
  emoji: { fontSize: 24 },
  heading: { fontSize: 12, fontWeight: '700', textTransform: 'uppercase', marginTop: space.l },
  dots: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m, marginTop: space.s },
  dot: { width: 32, height: 32, borderRadius: 16 },
  done: { marginTop: space.l },
});
