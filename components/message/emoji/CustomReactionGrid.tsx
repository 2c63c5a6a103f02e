import Ionicons from '@expo/vector-icons/Ionicons';
import { useCallback, useEffect, useState } from 'react';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Picture } from '@/components/ui/pictures/Picture';
import { useLatest } from '@/lib/async/latest';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import type { CustomReaction } from '@/queries/message/customReactions';
import { addReactionFromPhoto, listUsableReactions } from '@/services/message/customReactions';

interface CustomReactions {
  /** `null` until they were read for the first time. */
  reactions: CustomReaction[] | null;
  adding: boolean;
  onAdd: () => void;
}

/** The pictures that somebody may react with, read anew each time they are shown. */
export function useCustomReactions(userId: string | null | undefined, isShown: boolean): CustomReactions {
  const [reactions, setReactions] = useState<CustomReaction[] | null>(null);
  const [adding, setAdding] = useState(false);
  const requests = useLatest();

  const read = useCallback(async () => {
    if (!userId) return;
    const isLatest = requests.start();
    const usable = await listUsableReactions(userId).catch(() => []);
    if (isLatest()) setReactions(usable);
  }, [userId, requests]);

  useEffect(() => {
    if (isShown) read();
  }, [isShown, read]);

  const onAdd = async () => {
    if (!userId || adding) return;
    setAdding(true);
    if (await addReactionFromPhoto(userId)) await read();
    setAdding(false);
  };
  return { reactions, adding, onAdd };
}

export function CustomReactionGrid(props: CustomReactions & { onPick: (reaction: CustomReaction) => void }) {
  const { reactions, adding, onAdd, onPick } = props;
  const colors = useSurfaceColors();
  if (!reactions) return <ActivityIndicator color={colors.accent} style={styles.loading} />;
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

const styles = StyleSheet.create({
  loading: { marginTop: space.xxl },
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
