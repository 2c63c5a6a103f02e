/*
 * Draws one audience setting as a label above three segments that behave as radio buttons. It
 * keeps no state of its own: the highlighted segment follows from the shared settings, and a press
 * patches the one key given as `name`. It therefore has to be rendered where useSettings has its
 * provider.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { KeyOf } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { radius, space, textOn, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import type { PrivacyAudience } from '@/lib/settings/userPrefs';

/**
 * Each pair is the stored value and the word shown for it, listed from left to right.
 */
const PARTS: [PrivacyAudience, string][] = [
  ['everyone', 'Everyone'],
  ['contacts_only', 'Contacts'],
  ['nobody', 'Nobody'],
];

/** An audience in one line, for the short steps of the privacy checkup. */
export function WhoRow({ name, label }: { name: KeyOf<PrivacyAudience>; label: string }) {
  const colors = useSurfaceColors();
  const { purple } = useTheme();
  const { settings, patch } = useSettings();
  return (
    <View style={styles.row}>
      <Text style={[styles.label, { color: colors.text }]}>{label}</Text>
      <View
        accessibilityRole="radiogroup"
        accessibilityLabel={label}
        style={[styles.parts, { backgroundColor: colors.field }]}
      >
        {PARTS.map(([value, part]) => {
          // With 'contacts_only' stored, the middle segment is chosen. A value outside PARTS would
          // leave all three unmarked.
          const chosen = settings[name] === value;
          return (
            <Pressable
              key={value}
              accessibilityRole="radio"
              accessibilityLabel={part}
              aria-checked={chosen}
              onPress={() => patch({ [name]: value })}
              style={[styles.part, chosen && { backgroundColor: purple }]}
            >
              <Text style={[styles.partText, { color: chosen ? textOn(purple) : colors.muted }]}>{part}</Text>
            </Pressable>
          );
        })}
      </View>
    </View>
  );
}

/**
 * `flex: 1` gives the segments equal widths whatever their words, and the padding of 3 leaves a
 * rim of the field colour around the chosen one.
 */
const styles = StyleSheet.create({
  row: { gap: space.s, paddingHorizontal: space.l, paddingVertical: space.m },
  label: { ...type.row, fontWeight: '500' },
  parts: { flexDirection: 'row', borderRadius: radius.s, padding: 3 },
  part: { flex: 1, minHeight: 36, alignItems: 'center', justifyContent: 'center', borderRadius: 6 },
  partText: { ...type.small, fontWeight: '600' },
});
