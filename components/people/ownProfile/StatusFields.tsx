/*
 * Edits the three status values of the profile form: a short text, an emoji and a longer message.
 * It keeps no state of its own: what is shown comes from `form`, and a change leaves as a patch
 * with one key. Typing and tapping a preset write to the same text, so each replaces what the
 * other left.
 */
import { StyleSheet, View } from 'react-native';
import { Chip } from '@/components/ui/Chip';
import { IconButton } from '@/components/ui/IconButton';
import { FieldLabel, TextField } from '@/components/ui/TextField';
import { space } from '@/lib/look/theme';
import type { ProfileForm } from './profileForm';

/**
 * The entire text, emoji included, becomes the status and leaves the mood below untouched. A chip
 * is marked on an exact match, so changing a single letter of a preset unmarks it.
 */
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
/**
 * The blank entry means no emoji. It is drawn as a dash and named 'No emoji' for screen readers.
 * `toForm` turns a missing emoji into a blank text, so this chip is marked for a profile without
 * one.
 */
const MOODS = ['', '💼', '🍔', '🚗', '✈️', '🌴', '😴', '🤫', '🎧', '📞'];

/** What I'm up to, in words and as an emoji. */
export function StatusFields(props: { form: ProfileForm; onChange: (patch: Partial<ProfileForm>) => void }) {
  const { form, onChange } = props;
  return (
    <>
      <View>
        <TextField
          label="Status"
          value={form.status_text}
          onChangeText={(status_text) => onChange({ status_text })}
          placeholder="What are you up to? (optional)"
          maxLength={100}
          end={
            !!form.status_text && (
              <IconButton
                icon="close-circle"
                label="Clear status"
                size={20}
                onPress={() => onChange({ status_text: '' })}
              />
            )
          }
        />
        <View style={styles.chips}>
          {PRESETS.map((text) => (
            <Chip
              key={text}
              label={text}
              chosen={text === form.status_text}
              onPress={() => onChange({ status_text: text })}
            />
          ))}
        </View>
      </View>
      <View>
        <FieldLabel text="Mood emoji" />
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
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s, marginTop: space.s },
});
