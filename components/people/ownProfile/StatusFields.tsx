import { StyleSheet, Text, View } from 'react-native';
import { Chip } from '@/components/ui/Chip';
import { TextField } from '@/components/ui/TextField';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import type { ProfileForm } from './profileForm';

const PRESETS = [
  '🟢 Available',
  '💼 In a meeting',
  '🍔 Lunch',
  '🚗 Driving',
  '✈️ Traveling',
  '🌴 On vacation',
  '😴 Sleeping',
  '🤫 Do not disturb',
];
const MOODS = ['', '💼', '🍔', '🚗', '✈️', '🌴', '😴', '🤫', '🎧', '📞'];

/** What I'm up to, in words and as an emoji. */
export function StatusFields(props: { form: ProfileForm; onChange: (patch: Partial<ProfileForm>) => void }) {
  const { form, onChange } = props;
  const colors = useSurfaceColors();
  return (
    <>
      <View>
        <TextField
          label="Status"
          value={form.status_text}
          onChangeText={(status_text) => onChange({ status_text })}
          placeholder="What are you up to? (optional)"
          maxLength={100}
        />
        <View style={styles.chips}>
          {PRESETS.map((text) => (
            <Chip
              key={text}
              label={text}
              chosen={text === form.status_text}
              onPress={() => onChange({ status_text: text === form.status_text ? '' : text })}
            />
          ))}
        </View>
      </View>
      <View>
        <Text style={[styles.label, { color: colors.subtle }]}>Mood emoji</Text>
        <View style={styles.chips}>
          {MOODS.map((emoji) => (
            <Chip
              key={emoji}
              label={emoji || '—'}
              name={emoji ? undefined : 'No emoji'}
              chosen={emoji === form.availability_emoji}
              onPress={() => onChange({ availability_emoji: emoji })}
            />
          ))}
        </View>
      </View>
      <TextField
        label="Custom availability message"
        value={form.availability_message}
        onChangeText={(availability_message) => onChange({ availability_message })}
        placeholder="Heads down on a deep-work session…"
        maxLength={120}
      />
    </>
  );
}

const styles = StyleSheet.create({
  label: { ...type.small, fontWeight: '600' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s, marginTop: space.s },
});
