/*
 * Lists the days of the loaded messages in a sheet and scrolls the chat to the one tapped. The
 * days are worked out from the store when the sheet opens, and the chosen day's item id is handed
 * to the chat's list.
 */
import { useMemo } from 'react';
import { FlatList, Pressable, StyleSheet, Text } from 'react-native';
import { listedDays } from '@/components/chat/list/chatList';
import { mutedHere, useChatStore } from '@/components/chat/open/chatStore';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { space, type, useSurfaceColors } from '@/lib/look/theme';

/**
 * Serves both the row style and `getItemLayout`. The two must agree, or the list opens at the
 * wrong place.
 */
const ROW = 48;
/**
 * With 20 days the list starts at index 13, an offset of 624; with 5 days the index stays at 0.
 */
const SHOWN = 7;

/** The days of the loaded messages; a tap goes to the beginning of one. */
export function DateSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const colors = useSurfaceColors();
  const chat = useChatStore();
  // Reads the store without subscribing, so messages that arrive while the sheet is open don't
  // shift the rows. A closed sheet computes nothing.
  const days = useMemo(() => {
    if (!visible) return [];
    const state = chat.getState();
    const { messages, me, hiddenIds, hasOlder } = state;
    return listedDays({ messages, me, hiddenIds, hasOlder, mutedSenders: mutedHere(state) });
  }, [chat, visible]);
  return (
    <Sheet visible={visible} onClose={onClose} style={styles.sheet}>
      <SheetTitle title="Jump to date" />
      <FlatList
        data={days}
        keyExtractor={(day) => day.itemId}
        // The newest days are the likeliest.
        initialScrollIndex={Math.max(0, days.length - SHOWN)}
        getItemLayout={(_, index) => ({ length: ROW, offset: ROW * index, index })}
        style={styles.list}
        renderItem={({ item }) => (
          <Pressable
            accessibilityRole="button"
            onPress={() => {
              onClose();
              chat.getState().list?.scrollTo(item.itemId, 0);
            }}
            style={({ pressed }) => [styles.row, pressed && { backgroundColor: colors.field }]}
          >
            <Text style={[type.row, { color: colors.text }]}>{item.label}</Text>
          </Pressable>
        )}
      />
      <Button label="Close" kind="cancel" onPress={onClose} style={styles.close} />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  sheet: { maxHeight: '70%' },
  list: { flexGrow: 0, flexShrink: 1, maxHeight: 380 },
  row: { height: ROW, justifyContent: 'center', paddingHorizontal: space.xl },
  close: { marginHorizontal: space.l, marginTop: space.m },
});
