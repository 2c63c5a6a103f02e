/*
 * Shows the entries of exploreCards in a sheet and reports the path of the one pressed. It holds
 * no state and neither navigates nor closes itself: the bar that owns it does both in onChoose.
 * The path prop serves only to outline the card of the current page.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { exploreCards } from '@/components/shell/frame/tabs';
import { Sheet } from '@/components/ui/Sheet';
import { radius, space, theme, type, useTheme } from '@/lib/look/theme';

/**
 * A press on a card calls onChoose and not onClose, so the owner must close the sheet there as
 * well.
 */
type Props = { visible: boolean; path: string; onClose: () => void; onChoose: (path: string) => void };

/** The further destinations behind the Explore button. */
export function ExploreSheet({ visible, path, onClose, onChoose }: Props) {
  const current = useTheme();
  // In the dark the icon is white on a tint of 20 % of the card's colour; otherwise it keeps its
  // colour on about 10 %. The tint is two hex digits added to the colour, which must therefore be
  // six-digit hex.
  const dark = current.scheme === 'dark';
  return (
    <Sheet visible={visible} onClose={onClose} bottom={20}>
      <Text accessibilityRole="header" style={[styles.title, { color: current.text }]}>
        Explore
      </Text>
      <View style={styles.cards}>
        {exploreCards.map((card) => (
          <Pressable
            key={card.path}
            accessibilityRole="button"
            accessibilityLabel={card.label}
            accessibilityHint={card.blurb}
            onPress={() => onChoose(card.path)}
            style={({ pressed }) => [
              styles.card,
              {
                backgroundColor: dark ? current.surface : theme.light,
                borderColor: card.path === path ? theme.purple : current.divider,
                opacity: pressed ? 0.7 : 1,
              },
            ]}
          >
            <View style={[styles.icon, { backgroundColor: `${card.color}${dark ? '33' : '1A'}` }]}>
              <Ionicons name={card.icon} size={22} color={dark ? theme.white : card.color} />
            </View>
            <Text style={[styles.label, { color: current.text }]}>{card.label}</Text>
            <Text numberOfLines={2} style={[styles.blurb, { color: current.textMuted }]}>
              {card.blurb}
            </Text>
          </Pressable>
        ))}
      </View>
    </Sheet>
  );
}

/**
 * Two cards fit a row: 2 × 45 % leaves 10 % for the gap, while a third would need 135 %. flexGrow
 * then fills the row, so with an odd number the last card takes the full width.
 */
const styles = StyleSheet.create({
  title: { ...type.title, fontWeight: '700', paddingHorizontal: space.l, marginBottom: space.m },
  cards: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m, paddingHorizontal: space.l },
  card: {
    flexBasis: '45%',
    flexGrow: 1,
    gap: space.xs,
    padding: space.m,
    borderWidth: 1,
    borderRadius: radius.m,
  },
  icon: {
    width: 40,
    height: 40,
    borderRadius: radius.s,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: space.xs,
  },
  label: { ...type.body, fontWeight: '700' },
  blurb: type.small,
});
