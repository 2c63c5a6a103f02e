/*
 * Shows a bottom form over one chat where labels are ticked on and off and new ones are added. The
 * labels and their links to chats come from the shared store read through `useChatExtras`, and
 * this component keeps just the text of the new name. A press on a row or on the add button goes
 * through `write`, whose key tells which row or button shows a spinner. Both paths end in `tag`,
 * which changes the link through `tagChat` and alerts when that hands back a message. Adding has
 * one more step in front, because the label must exist before its id can be linked.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { selection } from '@/lib/feedback/haptics';
import { touch } from '@/lib/look/a11y';
import { theme as palette, space, useSurfaceColors } from '@/lib/look/theme';
import { LABEL_NAME_MAX } from '@/queries/chat/chatExtras';
import { useChatExtras } from '@/services/chat/chatExtras';
import { nameIsTaken, tagChat, useAddLabel } from './labelActions';

/**
 * Title for both ways a change can fail: a message returned by `tagChat`, shown in `tag`, and the
 * title handed to `write` in `toggle`.
 */
const NOT_CHANGED = 'Could not change labels';

/** Ticks the labels of one chat, and makes new ones. */
export function ChatLabelsSheet(props: {
  visible: boolean;
  userId: string;
  /**
   * While this is `null` no row is ticked, and both `toggle` and `create` return without writing.
   */
  conversationId: string | null;
  /**
   * An empty name drops the "For …" part of the subtitle.
   */
  chatName: string;
  onClose: () => void;
}) {
  const { visible, userId, conversationId, chatName, onClose } = props;
  const router = useRouter();
  const colors = useSurfaceColors();
  const { labels, links } = useChatExtras();
  // Called below with a name alone, so the colour is the default from `nextColor`, which goes
  // round the palette by the number of labels: with 8 colours and 9 labels it would take index 9 %
  // 8 = 1.
  const addLabel = useAddLabel(userId);
  const [name, setName] = useState('');
  const { write, busy, isBusy } = useWrite();
  // Ids of the labels on this chat. The empty list stands in both for no chat and for a chat
  // without links, so `includes` can be called without a check.
  const mine = (conversationId && links[conversationId]) || [];

  // `tagChat` changes the store before it asks the backend and puts the link back on a refusal, so
  // the tick moves at once and nothing has to be undone here. A refusal comes back as text rather
  // than as a throw, which is why it is tested and shown by hand.
  const tag = async (chat: string, labelId: string, on: boolean) => {
    const failure = await tagChat(userId, chat, labelId, on);
    if (failure) showAlert(NOT_CHANGED, failure);
  };

  const toggle = (labelId: string) => {
    // One write at a time: presses are dropped while `busy` is set, so a second press can't work
    // from a link that is still being settled.
    if (!conversationId || busy) return;
    selection();
    // The new state is the opposite of what is shown. With `mine` as ['a'], pressing 'a' passes
    // false and takes the label off, while pressing 'b' passes true and adds it.
    write(NOT_CHANGED, () => tag(conversationId, labelId, !mine.includes(labelId)), { key: labelId });
  };

  const create = () => {
    const text = name.trim();
    // `nameIsTaken` stands last because it shows an alert itself; a blank name or a running write
    // must end here silently. It ignores case, so " work " is trimmed to "work" and clashes with
    // "Work".
    if (!text || !conversationId || busy || nameIsTaken(text)) return;
    const addAndTag = async () => {
      // Throws when the backend refuses, which skips the two steps after it: the typed name stays
      // in the field and nothing is linked.
      const label = await addLabel(text);
      // Cleared before tagging, since the label exists by now. If only the link fails, the name
      // must not be left there to be added a second time.
      setName('');
      await tag(conversationId, label.id, true);
    };
    write('Could not add label', addAndTag, { key: 'new' });
  };

  const manage = () => {
    onClose();
    router.push('/(app)/chat-labels');
  };

  // Governs the button alone. The keyboard's done key calls `create` directly, so the same two
  // conditions are tested there as well.
  const canCreate = !!name.trim() && !busy;
  return (
    <Sheet visible={visible} onClose={onClose}>
      <SheetTitle
        title="Labels"
        subtitle={chatName ? `For ${chatName}. Only you see these.` : 'Only you see these.'}
      />
      <ScrollView style={styles.list} keyboardShouldPersistTaps="handled">
        {!labels.length && (
          <Text style={[styles.none, { color: colors.muted }]}>
            No labels yet. Make one below, like Work, Family or To reply.
          </Text>
        )}
        {labels.map((label) => (
          <Row
            key={label.id}
            title={label.name}
            oneLine
            ticked={mine.includes(label.id)}
            leading={<Ionicons name="pricetag" size={18} color={label.color ?? palette.purple} />}
            accessory={
              isBusy(label.id) ? <ActivityIndicator size="small" color={colors.accent} /> : undefined
            }
            onPress={() => toggle(label.id)}
          />
        ))}
      </ScrollView>
      <View style={styles.line}>
        <TextField
          value={name}
          onChangeText={setName}
          placeholder="New label"
          maxLength={LABEL_NAME_MAX}
          returnKeyType="done"
          onSubmitEditing={create}
          style={styles.field}
        />
        <Pressable
          onPress={create}
          disabled={!canCreate}
          accessibilityRole="button"
          accessibilityLabel="Add label"
          style={[styles.add, { backgroundColor: palette.purple }, !canCreate && { opacity: 0.4 }]}
        >
          {isBusy('new') ? (
            <ActivityIndicator size="small" color={palette.white} />
          ) : (
            <Ionicons name="add" size={22} color={palette.white} />
          )}
        </Pressable>
      </View>
      <View style={[styles.line, styles.foot]}>
        <FootLink label="Manage labels" color={colors.accent} onPress={manage} />
        <FootLink label="Done" color={colors.accent} onPress={onClose} />
      </View>
    </Sheet>
  );
}

function FootLink({ label, color, onPress }: { label: string; color: string; onPress: () => void }) {
  return (
    <Pressable onPress={onPress} hitSlop={touch(8)} accessibilityRole="button">
      <Text style={[styles.link, { color }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * The list grows with its rows up to 320 and then scrolls, which keeps the name field and the foot
 * links in view however many labels there are. `foot` is laid over `line` and changes just the
 * spread of the links.
 */
const styles = StyleSheet.create({
  list: { maxHeight: 320, flexGrow: 0 },
  none: { fontSize: 14.5, textAlign: 'center', paddingHorizontal: space.l, paddingVertical: space.m },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
  },
  field: { flex: 1 },
  add: { width: 42, height: 42, borderRadius: 21, alignItems: 'center', justifyContent: 'center' },
  foot: { justifyContent: 'space-between' },
  link: { fontSize: 15.5, fontWeight: '600' },
});
