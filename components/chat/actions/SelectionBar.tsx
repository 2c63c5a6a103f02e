/*
 * Draws the bar of actions for the messages selected in a chat. The chat store holds the
 * selection; the bar reads its size and whether every message in it may leave the chat, and hands
 * each tap to a function from the selection module. Cancelling by the button and by going back
 * both end in clearSelection.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { IconButton } from '@/components/ui/IconButton';
import type { IconName } from '@/lib/look/icons';
import { theme as palette, space, type, useTheme } from '@/lib/look/theme';
import { useBackLayer } from '@/lib/navigation/backLayers';
import { staysHere } from './messageRights';
import { openForward } from './runMessageAction';
import {
  clearSelection,
  copySelected,
  copySelectedLinks,
  deleteSelected,
  forwardSelected,
} from './selection';

/** What can be done with all selected messages. */
export function SelectionBar() {
  // The bar is a component of its own so that its hooks, the back layer among them, exist only
  // while messages are being selected.
  return useChat((state) => state.selecting) ? <Bar /> : null;
}

function Bar() {
  const chat = useChatStore();
  const router = useRouter();
  const theme = useTheme();
  const count = useChat((state) => state.selectedIds.size);
  // One message that must stay takes Copy, Copy links and Forward away for the whole selection:
  // with three selected and one of them bound to the chat, only cancelling and deleting remain.
  // Selected ids that aren't among the held messages have no say here.
  const isFree = useChat(
    (state) =>
      !state.messages.some((message) => state.selectedIds.has(message.id) && staysHere(state, message)),
  );
  // Going back gives up the selection first, as long as this bar is mounted.
  useBackLayer(true, () => clearSelection(chat));
  return (
    <View style={[styles.bar, { backgroundColor: theme.surface, borderTopColor: theme.divider }]}>
      <BarButton icon="close" label="Cancel selection" onPress={() => clearSelection(chat)} />
      <Text accessibilityLiveRegion="polite" style={[styles.count, { color: theme.text }]}>
        {`${count} selected`}
      </Text>
      {isFree && (
        <>
          <BarButton icon="copy-outline" label="Copy" onPress={() => copySelected(chat)} />
          <BarButton icon="link-outline" label="Copy links" onPress={() => copySelectedLinks(chat)} />
          <BarButton
            icon="arrow-redo-outline"
            label="Forward"
            onPress={() => forwardSelected(chat, (ids) => openForward(router, ids))}
          />
        </>
      )}
      <BarButton icon="trash-outline" label="Delete" danger onPress={() => deleteSelected(chat)} />
    </View>
  );
}

/**
 * The handler is called without arguments, so the press event doesn't reach it. The danger colour
 * comes from the fixed palette, the usual one from the current theme.
 */
function BarButton(props: { icon: IconName; label: string; danger?: boolean; onPress: () => unknown }) {
  const { text } = useTheme();
  return (
    <IconButton
      icon={props.icon}
      label={props.label}
      color={props.danger ? palette.danger : text}
      onPress={() => props.onPress()}
      style={styles.button}
    />
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.s,
    minHeight: 50,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  count: { ...type.body, fontWeight: '600', flex: 1, marginLeft: space.s },
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
