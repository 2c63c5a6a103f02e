/*
 * Shows a person's reaction pictures in a grid whose first cell adds another from the photos.
 * `useLoad` holds the list, `useWrite` runs the adding and is given that list to reload. A tap on
 * a picture hands the whole reaction to `onPick`; what happens with it is left to the caller.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Waiting } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import type { CustomReaction } from '@/queries/message/customReactions';
import { addReactionFromPhoto, listUsableReactions } from '@/services/message/customReactions';

/** The pictures that somebody may react with, read anew each time they are shown. */
export function CustomReactionGrid(props: { userId: string; onPick: (reaction: CustomReaction) => void }) {
  const { userId, onPick } = props;
  const colors = useSurfaceColors();
  const list = useLoad(['usable-reactions'], () => listUsableReactions(userId));
  // While `adding` is true the button is disabled and shows a spinner, so a second tap does not
  // start another upload.
  const { write, busy: adding } = useWrite();
  // The list goes along as `reload` because the grid draws from `list.data` alone and does not
  // insert the new picture itself.
  const onAdd = () => write('Could not add it', () => addReactionFromPhoto(userId), { reload: list });
  const reactions = list.data;
  // An empty array is truthy, so only missing data stops here. Somebody without pictures still
  // gets the grid, with the add button and a hint below it.
  if (!reactions) return <Waiting load={list} failure="Could not load your reactions" />;
  return (
    <ScrollView style={styles.list}>
      <View style={styles.grid}>
        <View style={styles.cell}>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel="Add a custom reaction from your photos"
            disabled={adding}
            onPress={onAdd}
            style={[styles.add, { backgroundColor: colors.tint }]}
          >
            {adding ? (
              <ActivityIndicator size="small" color={colors.accent} />
            ) : (
              <Ionicons name="add" size={22} color={colors.accent} />
            )}
          </Pressable>
        </View>
        {reactions.map((reaction) => (
          <Pressable
            key={reaction.id}
            accessibilityRole="button"
            accessibilityLabel={`React with ${reaction.name}`}
            onPress={() => onPick(reaction)}
            style={({ pressed }) => [styles.cell, pressed && { backgroundColor: colors.tint }]}
          >
            <Picture url={reaction.image_url} alt="" style={styles.picture} />
          </Pressable>
        ))}
      </View>
      {!reactions.length && (
        <Text style={[styles.hint, { color: colors.muted }]}>
          Turn any picture into a reaction — tap + to add one.
        </Text>
      )}
    </ScrollView>
  );
}

/**
 * At 12.5% eight cells fill a row, the add button's among them. On 376 points inside the padding a
 * cell is 47 wide, which leaves room around the 36 point button and the 34 point pictures.
 */
const styles = StyleSheet.create({
  list: { flex: 1 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: space.s },
  cell: {
    width: '12.5%',
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.s,
  },
  add: { width: 36, height: 36, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  picture: { width: 34, height: 34, borderRadius: 6 },
  hint: { ...type.small, textAlign: 'center', margin: space.l },
});
