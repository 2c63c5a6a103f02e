import { FlatList, Pressable, StyleSheet, Text } from 'react-native';
import { monthLabel } from '@/components/chat/sharedMedia/sharedMediaRows';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { listSharedMonths, type SharedKind } from '@/queries/chat/sharedMedia';

/** The months in which something was shared. */
export function MonthSheet(props: {
  visible: boolean;
  conversationId: string;
  kind: SharedKind;
  onChoose: (month: string) => void;
  onClose: () => void;
}) {
  const { visible, conversationId, kind, onChoose, onClose } = props;
  const colors = useSurfaceColors();
  const load = useLoad(['sharedMonths', conversationId, kind], () => listSharedMonths(conversationId, kind), {
    enabled: visible,
  });
  return (
    <Sheet visible={visible} onClose={onClose} style={styles.sheet}>
      <SheetTitle title="Jump to month" onClose={onClose} />
      <Loaded load={load} failure="Could not load the months">
        {(months) => (
          <FlatList
            data={months}
            keyExtractor={({ month }) => month}
            style={styles.list}
            renderItem={({ item: { month, items } }) => {
              const key = month.slice(0, 7);
              return (
                <Pressable
                  accessibilityRole="button"
                  accessibilityLabel={`${monthLabel(key)}, ${items} ${items === 1 ? 'item' : 'items'}`}
                  onPress={() => onChoose(key)}
                  style={({ pressed }) => [styles.row, pressed && { backgroundColor: colors.field }]}
                >
                  <Text style={[type.row, { color: colors.text }]}>{monthLabel(key)}</Text>
                  <Text style={[type.body, { color: colors.muted }]}>{items}</Text>
                </Pressable>
              );
            }}
            ListEmptyComponent={
              <Text style={[styles.empty, { color: colors.muted }]}>Nothing here yet.</Text>
            }
          />
        )}
      </Loaded>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  sheet: { maxHeight: '70%' },
  list: { flexGrow: 0, flexShrink: 1 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 50,
    paddingHorizontal: space.xl,
  },
  empty: { ...type.body, textAlign: 'center', padding: space.xl },
});
