/*
 * Shows a tick box beside a sentence that names the legal documents. The parent owns the tick: a
 * press on the box or on the sentence asks it to toggle, and a press on a title asks it to open
 * that document instead.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { touch } from '@/lib/look/a11y';
import { radius, space, theme, type } from '@/lib/look/theme';

/**
 * Each entry pairs the slug handed to onRead with the title shown. The box's spoken label and the
 * separators below do not follow this list by themselves, so they must change along with it.
 */
const documents = [
  ['terms', 'Terms of Service'],
  ['privacy', 'Privacy Policy'],
  ['guidelines', 'Community Guidelines'],
  ['enforcement', 'Suspension Policy'],
  ['disclaimer', 'Disclaimer'],
] as const;

/**
 * Derived from the list, so a new document widens the type without a second edit.
 */
export type LegalSlug = (typeof documents)[number][0];

type Props = { agreed: boolean; onToggle: () => void; onRead: (slug: LegalSlug) => void };

/** The tick that stands for being of age and agreeing; each document opens from its name. */
export function ConsentRow({ agreed, onToggle, onRead }: Props) {
  // Written for five documents: indexes 0 to 2 are followed by a comma, 3 by "and", 4 by nothing,
  // which ends the list in "Suspension Policy and Disclaimer". A sixth entry would need other
  // numbers.
  const separator = (index: number) => (index < 3 ? ', ' : index === 3 ? ' and ' : '');
  return (
    <View style={styles.row}>
      <Pressable
        accessibilityRole="checkbox"
        accessibilityState={{ checked: agreed }}
        aria-checked={agreed}
        accessibilityLabel="I am 18 or older and I agree to the Terms of Service, Privacy Policy, Community Guidelines, Suspension Policy and Disclaimer"
        hitSlop={touch(10)}
        onPress={onToggle}
        style={[styles.box, agreed && styles.ticked]}
      >
        {agreed && <Ionicons name="checkmark" size={16} color={theme.white} />}
      </Pressable>
      <Text style={styles.text} onPress={onToggle}>
        I am 18 or older and I agree to the{' '}
        {documents.map(([slug, title], index) => (
          <Text key={slug}>
            <Text
              accessibilityRole="link"
              style={styles.link}
              onPress={(event) => {
                // The link lies inside a text that toggles on press, so the press must end here.
                // The call is optional because not every platform's event has to bring the method.
                event.stopPropagation?.(); // a link does not move the tick
                onRead(slug);
              }}
            >
              {title}
            </Text>
            {separator(index)}
          </Text>
        ))}
        , including the limits on our liability.
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: space.m },
  box: {
    width: 24,
    height: 24,
    borderRadius: radius.s,
    borderWidth: 2,
    borderColor: theme.darkBorder,
    backgroundColor: theme.darkCard,
    alignItems: 'center',
    justifyContent: 'center',
  },
  ticked: { backgroundColor: theme.purple, borderColor: theme.purple },
  text: { ...type.small, lineHeight: 20, color: '#9CA3AF', flex: 1 },
  link: { color: theme.teal, fontWeight: '600' },
});
