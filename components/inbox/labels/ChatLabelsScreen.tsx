/*
 * Lists the user's labels with their chat counts and lets them be added, changed and deleted.
 * Labels and links come from the shared store. The editor hangs on `draft`: null keeps it closed,
 * a draft with a null id is a new label, and one with an id changes an existing label. Saving and
 * deleting run through `write`, which is given the words for a failure.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { type LabelDraft, LabelEditor } from '@/components/inbox/labels/LabelEditor';
import {
  changeLabel,
  nameIsTaken,
  nextColor,
  removeLabel,
  useAddLabel,
} from '@/components/inbox/labels/labelActions';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { HeaderIcon, IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { orFail } from '@/lib/backend/result';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { theme as palette, space, useTheme } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { type CustomLabel, LABEL_COLORS } from '@/queries/chat/chatExtras';
import { peekChatExtras, refreshChatExtras, useChatExtras } from '@/services/chat/chatExtras';

/**
 * Zero is falsy and gets words of its own instead of a number.
 */
const chatCount = (count: number) => (count ? countOf(count, 'chat') : 'No chats yet');

/** My labels, with how many chats carry each. */
export function ChatLabelsScreen() {
  const router = useRouter();
  const theme = useTheme();
  const sheet = useActionSheet();
  const { labels, links } = useChatExtras();
  const me = useMyUserId()!;
  // The labels live in a store that the inbox shares; this only keeps it fresh.
  const extras = useLoad(['chatExtras'], () => orFail(refreshChatExtras(me)));
  const [draft, setDraft] = useState<LabelDraft | null>(null);
  const { write, isBusy } = useWrite();
  const addLabel = useAddLabel(me);

  // Counts for all labels are made in one pass, and again only when the links change, not with
  // each letter typed into the draft.
  const counts = useMemo(() => {
    const found = new Map<string, number>();
    // `links` holds a list of label ids for each chat. With [x, y] for one chat and [x] for
    // another, the flat list is x, y, x, giving 2 for x and 1 for y. A label without chats gets no
    // entry, so its row falls back to 0.
    for (const id of Object.values(links).flat()) found.set(id, (found.get(id) ?? 0) + 1);
    return found;
  }, [links]);

  // The colour is asked for on each opening, so it can differ from one new label to the next.
  const newLabel = () => setDraft({ id: null, name: '', color: nextColor() });
  const open = (id: string) => router.push({ pathname: '/(app)/chat-labels/[id]', params: { id } });

  async function save() {
    const name = draft?.name.trim();
    // A blank or taken name stops here without a message, and the editor stays open with the draft
    // as it was.
    if (!draft || !name || nameIsTaken(name, draft.id)) return;
    // A new draft's null id matches no label, which leads to adding. So does the id of a label
    // that has left the store while its editor was open.
    const label = labels.find(({ id }) => id === draft.id);
    // Both ways use the key 'save', the same one the editor's `saving` asks about. The trimmed
    // name is stored, not the typed one.
    const saved = label
      ? await write('Could not save', () => changeLabel(label, name, draft.color), { key: 'save' })
      : await write('Could not add label', () => addLabel(name, draft.color), { key: 'save' });
    // Closes only after success; otherwise what was typed is still there for another try.
    if (saved) setDraft(null);
  }

  // `&&` lets the deletion start only after a yes. Its key is the label's id, which keeps it apart
  // from 'save' and from the deletion of other labels.
  const askDelete = async ({ id, name }: CustomLabel) =>
    (await confirmDestructive(
      `Delete “${name}”?`,
      'Chats keep their messages; they just lose this label.',
    )) && write('Could not delete', () => removeLabel(id), { key: id });

  // Reached both from the row's button and by a long press on the row.
  const showOptions = (label: CustomLabel) =>
    sheet.show({
      title: label.name,
      actions: [
        { label: 'Show chats', icon: 'chatbubbles-outline', onPress: () => open(label.id) },
        {
          label: 'Rename or recolour',
          icon: 'pencil-outline',
          // A label without a colour starts with the first of the list, though its row shows the
          // palette's purple. Saving then stores the colour in the draft, even if only the name
          // was changed.
          onPress: () => setDraft({ id: label.id, name: label.name, color: label.color ?? LABEL_COLORS[0]! }),
        },
        { label: 'Delete label', icon: 'trash-outline', destructive: true, onPress: () => askDelete(label) },
      ],
    });

  // Once the store holds a label, the list is handed the store's data in place of the load's own,
  // so known labels needn't wait for the refresh. With no labels, the load is passed on as it is.
  // The rows come from `labels` in both cases.
  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Chat labels',
          headerRight: () => <HeaderIcon icon="add" label="New label" onPress={newLabel} />,
        }}
      />
      <LoadedList
        load={labels.length ? { ...extras, data: peekChatExtras() } : extras}
        rows={() => labels}
        failure="Could not load labels"
        header={
          <Text style={[styles.hint, { color: theme.textMuted }]}>
            Tag chats with your own labels, then tap a label above your chat list to see just those chats. A
            chat can have several labels. Only you see them.
          </Text>
        }
        empty={{
          icon: 'pricetags-outline',
          title: 'No labels yet',
          body: 'Try Work, Family or To reply. You can also add labels from a chat’s menu.',
          action: 'New label',
          onAction: newLabel,
        }}
        row={(item) => (
          <Row
            title={item.name}
            oneLine
            subtitle={chatCount(counts.get(item.id) ?? 0)}
            leading={
              <View style={[styles.swatch, { backgroundColor: item.color ?? palette.purple }]}>
                <Ionicons name="pricetag" size={17} color={palette.white} />
              </View>
            }
            actions={
              <IconButton
                icon="ellipsis-horizontal"
                label={`Options for ${item.name}`}
                onPress={() => showOptions(item)}
              />
            }
            onPress={() => open(item.id)}
            onLongPress={() => showOptions(item)}
          />
        )}
      />
      <LabelEditor
        draft={draft}
        saving={isBusy('save')}
        onChange={setDraft}
        onSave={save}
        onClose={() => setDraft(null)}
      />
    </Screen>
  );
}

/**
 * The swatch's radius is half of its 38 points, which makes it a circle.
 */
const styles = StyleSheet.create({
  hint: { fontSize: 14, lineHeight: 20, padding: space.l },
  swatch: { width: 38, height: 38, borderRadius: 19, alignItems: 'center', justifyContent: 'center' },
});
