/*
 * Shows a sheet with the months that hold shared items of one kind, each with its count, and
 * reports the one that is chosen. The months are fetched when the sheet first opens for a kind,
 * with a loader in their place until then. The fetched list is stored together with its kind,
 * which is how the sheet tells whether it fits the tab now shown.
 */
import { useEffect, useState } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';
import { monthLabel } from '@/components/chat/sharedmedia/sharedMediaRows';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { ZelkoLoader } from '@/components/ui/ZelkoLoader';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { listSharedMonths, type SharedKind, type SharedMonth } from '@/queries/chat/sharedMedia';

/** The months in which something was shared. */
export function MonthSheet(props: {
  visible: boolean;
  conversationId: string;
  kind: SharedKind;
  /**
   * Gets a key such as "2026-12". Closing the sheet afterwards is left to the caller.
   */
  onChoose: (month: string) => void;
  onClose: () => void;
}) {
  const { visible, conversationId, kind, onChoose, onClose } = props;
  const colors = useSurfaceColors();
  const [loaded, setLoaded] = useState<{ kind: SharedKind; months: SharedMonth[] } | null>(null);
  // False while nothing is loaded, and also when the list belongs to another kind. Switching tabs
  // therefore brings back the loader without any reset.
  const isKnown = loaded?.kind === kind;
  useEffect(() => {
    // Nothing is fetched while the sheet is closed, and opening it again for the same kind shows
    // the held list.
    if (!visible || isKnown) return;
    // Set when the sheet closes or the kind changes. Without it a late reply for the old kind
    // could replace the list of the new one.
    let gone = false;
    listSharedMonths(conversationId, kind).then((months) => !gone && setLoaded({ kind, months }));
    return () => {
      gone = true;
    };
  }, [visible, isKnown, conversationId, kind]);
  return (
    <Sheet visible={visible} onClose={onClose} style={styles.sheet}>
      <SheetTitle title="Jump to month" onClose={onClose} />
      {isKnown ? (
        <FlatList
          data={loaded.months}
          keyExtractor={({ month }) => month}
          style={styles.list}
          renderItem={({ item: { month, items } }) => {
            // Cuts the date down to year and month as text: "2026-12-01" becomes "2026-12". No
            // Date is involved, so the time zone can't shift it into another month.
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
          ListEmptyComponent={<Text style={[styles.empty, { color: colors.muted }]}>Nothing here yet.</Text>}
        />
      ) : (
        <View style={styles.empty}>
          <ZelkoLoader />
        </View>
      )}
    </Sheet>
  );
}

/**
 * The list is as tall as its rows while they are few, and shrinks to scroll once the sheet reaches
 * 70% of the height.
 */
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
