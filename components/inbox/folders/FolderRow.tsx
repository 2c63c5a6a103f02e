/*
 * Draws one folder with its icon, its name and the buttons to move, rename and delete it. The row
 * changes nothing itself; taps go to the parent through the callbacks.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { IconButton } from '@/components/ui/IconButton';
import { theme as palette, space, useTheme } from '@/lib/look/theme';
import type { ChatFolder } from '@/queries/inbox/folders';

interface Props {
  folder: ChatFolder;
  /**
   * Switches off the up button, as `isLast` does for the down button, so that a move past either
   * end cannot be asked for here.
   */
  isFirst: boolean;
  isLast: boolean;
  onDecorate: () => void;
  /**
   * `-1` moves the folder up, `1` moves it down. The `unknown` result admits async handlers; the
   * row ignores what they return.
   */
  onMove: (step: 1 | -1) => unknown;
  onRename: () => void;
  onDelete: () => unknown;
}

export function FolderRow({ folder, isFirst, isLast, onDecorate, onMove, onRename, onDelete }: Props) {
  const theme = useTheme();
  // A folder without a colour takes the purple of the fixed palette. The icon's background appends
  // `22` to this value as a hex alpha, 34 of 255 or about 13 percent, so the colour must be
  // written as `#` and six hex digits.
  const color = folder.color ?? palette.purple;
  return (
    <View style={styles.row}>
      <Pressable
        onPress={onDecorate}
        accessibilityRole="button"
        accessibilityLabel={`Icon and colour for ${folder.name}`}
        style={[styles.icon, { backgroundColor: `${color}22` }]}
      >
        {folder.emoji ? (
          <Text style={styles.emoji}>{folder.emoji}</Text>
        ) : (
          <Ionicons name="folder" size={20} color={color} />
        )}
      </Pressable>
      <Text style={[styles.name, { color: theme.text }]} numberOfLines={1}>
        {folder.name}
      </Text>
      <IconButton
        icon="chevron-up"
        label={`Move ${folder.name} up`}
        disabled={isFirst}
        onPress={() => onMove(-1)}
      />
      <IconButton
        icon="chevron-down"
        label={`Move ${folder.name} down`}
        disabled={isLast}
        onPress={() => onMove(1)}
      />
      <IconButton icon="pencil" label={`Rename ${folder.name}`} onPress={onRename} />
      <IconButton
        icon="trash-outline"
        label={`Delete ${folder.name}`}
        color={theme.danger}
        onPress={onDelete}
      />
    </View>
  );
}

/**
 * The name takes the free width and is cut to one line, which keeps the buttons at the end of the
 * row however long it is.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: 10,
  },
  icon: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  name: { flex: 1, fontSize: 16, fontWeight: '500' },
  emoji: { fontSize: 20 },
});
