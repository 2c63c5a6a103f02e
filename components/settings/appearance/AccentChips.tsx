/*
 * Draws the accent colours as one group of radio buttons, with a "Default" chip in front. A press
 * patches `accent_color_pref` in the settings, and the chips take their checked state from that
 * same value, so no state is kept here. `null` stands for the default accent; otherwise the value
 * is the colour itself.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Section } from '@/components/ui/Row';
import { radius, space, textOn, theme, type, useSurfaceColors } from '@/lib/look/theme';

/**
 * The colour is the stored value, the React key and what is compared to find the chosen chip, so
 * it must be unique in this list. If a colour is changed here, an accent saved with the old one
 * matches no chip and none appears checked. The name is used just for the accessibility label.
 */
const ACCENTS: [name: string, color: string][] = [
  ['Teal', theme.teal],
  ['Blue', theme.blue],
  ['Purple', theme.classicPurple],
  ['Pink', theme.classicPink],
  ['Green', '#10B981'],
  ['Amber', '#F59E0B'],
  ['Red', '#EF4444'],
];

/** The colour of buttons, switches and links; tried on at once. */
export function AccentChips() {
  const colors = useSurfaceColors();
  const { settings, patch } = useSettings();
  // With `null`, "Default" gets the text colour as its border. With '#10B981', the green chip gets
  // that border and a checkmark, and "Default" falls back to the plain border.
  const current = settings.accent_color_pref;
  return (
    <Section title="ACCENT COLOR">
      <View accessibilityRole="radiogroup" style={styles.chips}>
        <Pressable
          accessibilityRole="radio"
          accessibilityLabel="Default accent"
          aria-checked={current === null}
          onPress={() => patch({ accent_color_pref: null })}
          style={[
            styles.chip,
            styles.standard,
            { borderColor: current === null ? colors.text : colors.border },
          ]}
        >
          <Text style={[type.small, { color: colors.text }]}>Default</Text>
        </Pressable>
        {ACCENTS.map(([name, color]) => (
          <Pressable
            key={color}
            accessibilityRole="radio"
            accessibilityLabel={`${name} accent`}
            aria-checked={current === color}
            onPress={() => patch({ accent_color_pref: color })}
            style={[
              styles.chip,
              { backgroundColor: color, borderColor: current === color ? colors.text : color },
            ]}
          >
            {current === color && <Ionicons name="checkmark" size={18} color={textOn(color)} />}
          </Pressable>
        ))}
      </View>
    </Section>
  );
}

/**
 * The border is 2 wide whether or not a chip is chosen, so choosing one changes its colour without
 * moving its neighbours. `standard` comes after `chip` in the style array, and its automatic width
 * therefore replaces the 40 to make room for the word "Default".
 */
const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m, padding: space.l },
  chip: {
    width: 40,
    height: 40,
    borderRadius: radius.full,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  standard: { width: 'auto', paddingHorizontal: space.m },
});
