import { Stack, useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { SavedReplySheet } from '@/components/chat/savedReplies/SavedReplySheet';
import { EmptyState } from '@/components/ui/EmptyState';
import { HeaderIcon } from '@/components/ui/IconButton';
import { LoadView } from '@/components/ui/LoadView';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { useLatest } from '@/lib/async/latest';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { myUserId } from '@/lib/user/session';
import { deleteSavedReply, listSavedReplies, type SavedReply } from '@/queries/chat/savedReplies';

const HOLD_MS = 400;

/** Texts that I send often, each under a shortcut. */
export function SavedRepliesScreen() {
  const colors = useSurfaceColors();
  const reading = useLatest();
  const [replies, setReplies] = useState<SavedReply[] | null | undefined>();
  const [search, setSearch] = useState('');
  /** What the sheet holds: a reply to change, or a new one. */
  const [open, setOpen] = useState<{ reply: SavedReply | null } | null>(null);

  const load = useCallback(async () => {
    const isLatest = reading.start();
    const me = await myUserId();
    if (!me) return;
    const { data } = await listSavedReplies(me);
    if (isLatest()) setReplies((held) => data ?? held ?? null);
  }, [reading]);
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  const confirmDelete = ({ id, shortcut }: SavedReply) =>
    showAlert(`Delete /${shortcut}?`, undefined, [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Delete',
        style: 'destructive',
        onPress: async () => {
          const { error } = await deleteSavedReply(id);
          if (error) showAlert('Error', friendlyError(error.message));
          load();
        },
      },
    ]);

  const query = search.trim().toLowerCase();
  const addNew = () => setOpen({ reply: null });
  return (
    <Screen>
      <Stack.Screen
        options={{ headerRight: () => <HeaderIcon icon="add" label="New saved reply" onPress={addNew} /> }}
      />
      <LoadView value={replies} failure="Could not load your saved replies" onRetry={load}>
        {(found) => (
          <FlatList
            data={found.filter(({ shortcut, content }) =>
              `${shortcut}\n${content}`.toLowerCase().includes(query),
            )}
            keyExtractor={({ id }) => id}
            keyboardShouldPersistTaps="handled"
            ListHeaderComponent={
              found.length ? (
                <TextField
                  icon="search"
                  clearable
                  value={search}
                  onChangeText={setSearch}
                  placeholder="Search shortcuts or text…"
                  autoCapitalize="none"
                  style={styles.search}
                />
              ) : undefined
            }
            ListEmptyComponent={
              <EmptyState
                icon="flash-outline"
                title="No saved replies yet"
                body="Create canned messages and type / followed by the shortcut in any chat to insert them instantly."
                action="Create one"
                onAction={addNew}
              />
            }
            renderItem={({ item }) => (
              <Pressable
                onPress={() => setOpen({ reply: item })}
                onLongPress={() => confirmDelete(item)}
                delayLongPress={HOLD_MS}
                accessibilityRole="button"
                style={[styles.row, { borderBottomColor: colors.border }]}
              >
                <View style={[styles.chip, { backgroundColor: colors.tint }]}>
                  <Text style={[styles.shortcut, { color: colors.accent }]}>{`/${item.shortcut}`}</Text>
                </View>
                <Text numberOfLines={2} style={[styles.text, { color: colors.text }]}>
                  {item.content}
                </Text>
              </Pressable>
            )}
          />
        )}
      </LoadView>
      <SavedReplySheet
        open={open}
        onClose={() => setOpen(null)}
        onSaved={() => {
          setOpen(null);
          load();
        }}
        onDelete={(reply) => {
          setOpen(null);
          confirmDelete(reply);
        }}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  search: { margin: space.l, marginBottom: space.s },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 60,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  chip: { borderRadius: radius.s, paddingHorizontal: 9, paddingVertical: 4, maxWidth: '40%' },
  shortcut: { ...type.small, fontWeight: '700' },
  text: { ...type.body, flex: 1 },
});
