import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { type LabelDraft, LabelEditor } from '@/components/inbox/labels/LabelEditor';
import { addLabel, nameIsTaken, nextColor } from '@/components/inbox/labels/labelActions';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { HeaderIcon, IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { theme as palette, space, useTheme } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import {
  type CustomLabel,
  deleteCustomLabel,
  LABEL_COLORS,
  recolorCustomLabel,
  renameCustomLabel,
} from '@/queries/chat/chatExtras';
import { peekChatExtras, refreshChatExtras, setLabelsLocal, useChatExtras } from '@/services/chat/chatExtras';

const chatCount = (count: number) => (count ? `${count} ${count === 1 ? 'chat' : 'chats'}` : 'No chats yet');

/** My labels, with how many chats carry each. */
export function ChatLabelsScreen() {
  const router = useRouter();
  const theme = useTheme();
  const sheet = useActionSheet();
  const { labels, links } = useChatExtras();
  const me = useMyUserId()!;
  // The labels live in a store that the inbox shares; this only keeps it fresh.
  const extras = useLoad(['chatExtras'], () => refreshChatExtras(me).then(() => true));
  const [draft, setDraft] = useState<LabelDraft | null>(null);
  const [saving, setSaving] = useState(false);

  const counts = useMemo(() => {
    const found = new Map<string, number>();
    for (const id of Object.values(links).flat()) found.set(id, (found.get(id) ?? 0) + 1);
    return found;
  }, [links]);

  const newLabel = () => setDraft({ id: null, name: '', color: nextColor() });
  const open = (id: string) => router.push({ pathname: '/(app)/chat-labels/[id]', params: { id } } as never);

  async function saveExisting(label: CustomLabel, name: string, color: string): Promise<boolean> {
    const answers = await Promise.all([
      label.name === name ? null : renameCustomLabel(label.id, name),
      label.color === color ? null : recolorCustomLabel(label.id, color),
    ]);
    const failed = answers.find((answer) => answer?.error);
    if (failed?.error) {
      showAlert('Could not save', friendlyError(failed.error.message));
      return false;
    }
    const now = peekChatExtras().labels;
    setLabelsLocal(now.map((other) => (other.id === label.id ? { ...other, name, color } : other)));
    return true;
  }

  const save = async () => {
    const name = draft?.name.trim();
    if (!draft || !name || !me || saving || nameIsTaken(name, draft.id)) return;
    setSaving(true);
    const label = labels.find(({ id }) => id === draft.id);
    const done = label
      ? await saveExisting(label, name, draft.color)
      : !!(await addLabel(me, name, draft.color));
    setSaving(false);
    if (done) setDraft(null);
  };

  const askDelete = (label: CustomLabel) =>
    showAlert(`Delete “${label.name}”?`, 'Chats keep their messages; they just lose this label.', [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Delete',
        style: 'destructive',
        onPress: async () => {
          const { error } = await deleteCustomLabel(label.id);
          if (error) showAlert('Could not delete', friendlyError(error.message));
          else setLabelsLocal(peekChatExtras().labels.filter(({ id }) => id !== label.id));
        },
      },
    ]);

  const showOptions = (label: CustomLabel) =>
    sheet.show({
      title: label.name,
      actions: [
        { label: 'Show chats', icon: 'chatbubbles-outline', onPress: () => open(label.id) },
        {
          label: 'Rename or recolour',
          icon: 'pencil-outline',
          onPress: () => setDraft({ id: label.id, name: label.name, color: label.color ?? LABEL_COLORS[0]! }),
        },
        { label: 'Delete label', icon: 'trash-outline', destructive: true, onPress: () => askDelete(label) },
      ],
    });

  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Chat labels',
          headerRight: () => <HeaderIcon icon="add" label="New label" onPress={newLabel} />,
        }}
      />
      <LoadedList
        load={peekChatExtras().userId ? { ...extras, data: true } : extras}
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
        saving={saving}
        onChange={setDraft}
        onSave={save}
        onClose={() => setDraft(null)}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  hint: { fontSize: 14, lineHeight: 20, padding: space.l },
  swatch: { width: 38, height: 38, borderRadius: 19, alignItems: 'center', justifyContent: 'center' },
});
