import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, Text, View } from 'react-native';
import { TextField } from '@/components/ui/TextField';
import type { IconName } from '@/lib/look/icons';
import { theme, type } from '@/lib/look/theme';
import { type UsernameCheckState, useUsernameCheck } from './useUsernameCheck';

const GREEN = '#10B981';

const NOTES: Partial<Record<UsernameCheckState, { icon: IconName; color: string; text?: string }>> = {
  checking: { icon: 'ellipsis-horizontal', color: '#9CA3AF' },
  available: { icon: 'checkmark-circle', color: GREEN, text: 'Available' },
  taken: { icon: 'close-circle', color: theme.danger, text: 'That username is already taken' },
  invalid: {
    icon: 'close-circle',
    color: theme.danger,
    text: '3–30 letters, numbers, dots, hyphens, or underscores',
  },
};

/** The name people are found by, with a word on whether it is free. */
export function UsernameField(props: {
  value: string;
  onChange: (name: string) => void;
  me: string;
  /** The name in force. */
  own: string;
}) {
  const { value, onChange, me, own } = props;
  const note = NOTES[useUsernameCheck(value, me, own)];
  return (
    <View>
      <TextField
        label="Username"
        value={value}
        onChangeText={(text) => onChange(text.toLowerCase())}
        placeholder="e.g. johndoe"
        maxLength={30}
        autoCapitalize="none"
        autoCorrect={false}
      />
      {note && (
        <View style={styles.note} accessibilityLiveRegion="polite">
          <Ionicons name={note.icon} size={16} color={note.color} />
          {note.text && <Text style={[styles.text, { color: note.color }]}>{note.text}</Text>}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  note: { flexDirection: 'row', alignItems: 'center', gap: 6, marginTop: 6 },
  text: { ...type.caption, fontWeight: '600' },
});
