/*
 * Lays out a wrapping grid that starts with a dashed add button, followed by one tappable picture
 * for each reaction in the loaded list. That one list is the shared state: adding and removing
 * both hand it to the write as the list to reload, so the grid shows what the service returns and
 * keeps no copy of its own. Removal first passes through a confirmation, while adding starts at
 * once.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Waiting } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { Section } from '@/components/ui/Row';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import type { CustomReaction } from '@/queries/message/customReactions';
import {
  addReactionFromPhoto,
  listUsableReactions,
  removeCustomReaction,
} from '@/services/message/customReactions';

/** The pictures to react with: one's own, and those kept from other people's messages. */
export function MyCustomReactions() {
  const me = useMyUserId() ?? '';
  const colors = useSurfaceColors();
  const list = useLoad(['usable-reactions'], () => listUsableReactions(me), { enabled: !!me });
  const { write, isBusy } = useWrite();
  const reactions = list.data;
  // Matches the key given to the write in `add`. While that write runs the button is disabled and
  // shows a spinner, so a second tap can't start another upload.
  const adding = isBusy('add');

  const add = () => write('Could not add it', () => addReactionFromPhoto(me), { key: 'add', reload: list });

  const remove = async (reaction: CustomReaction) => {
    // Ownership changes only the wording of the question. The same `removeCustomReaction` call
    // follows in both cases, with the whole reaction passed along.
    const isMine = reaction.owner_id === me;
    const confirmed = () =>
      write('Could not remove it', () => removeCustomReaction(me, reaction), {
        key: reaction.id,
        reload: list,
      });
    const isSure = await confirmDestructive(
      isMine ? 'Delete this reaction?' : 'Remove from your reactions?',
      isMine ? 'It disappears from messages where it was used.' : undefined,
      isMine ? 'Delete' : 'Remove',
    );
    if (isSure) confirmed();
  };

  // With neither data nor an error, a spinner fills one cell. An error without data shows
  // `Waiting` below the grid instead, and an empty list leaves just the add button.
  return (
    <Section
      title="My custom reactions"
      footer="Square pictures work best. Saw one you like on a message? Hold the reaction and tap Save."
    >
      <View style={styles.grid}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Add a custom reaction from your photos"
          disabled={adding}
          onPress={add}
          style={[styles.cell, styles.add, { borderColor: colors.muted }]}
        >
          {adding ? <ActivityIndicator /> : <Ionicons name="add" size={24} color={colors.muted} />}
        </Pressable>
        {!reactions && !list.error && <ActivityIndicator style={styles.cell} />}
        {reactions?.map((reaction) => (
          <Pressable
            key={reaction.id}
            accessibilityRole="button"
            accessibilityLabel={`${reaction.name}. Tap to remove`}
            onPress={() => remove(reaction)}
            style={styles.cell}
          >
            <Picture url={reaction.image_url} alt="" style={styles.picture} />
          </Pressable>
        ))}
      </View>
      {!reactions && list.error && <Waiting load={list} failure="Could not load your reactions" />}
    </Section>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s, padding: space.l },
  cell: { width: 52, height: 52, alignItems: 'center', justifyContent: 'center' },
  add: { borderWidth: 1.5, borderStyle: 'dashed', borderRadius: radius.s },
  picture: { width: 46, height: 46, borderRadius: radius.s },
});
