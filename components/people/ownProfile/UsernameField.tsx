/*
 * Lets the owner type a username and shows how it fares. The text goes to the parent in lower case
 * and comes back as `value`; `useUsernameCheck` judges that value, and its answer picks the icon
 * and the line below the field from `NOTES`.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Column } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { TextField } from '@/components/ui/TextField';
import { useSurfaceColors } from '@/lib/look/theme';
import { useUsernameCheck } from './useUsernameCheck';

/**
 * The keys are the answers of `useUsernameCheck`, so a new answer needs an entry here. Null draws
 * nothing at all, and a blank text, as for `checking`, draws the icon without a line.
 */
const NOTES = {
  idle: null,
  checking: { icon: 'ellipsis-horizontal', tone: 'muted', text: '' },
  available: { icon: 'checkmark-circle', tone: 'success', text: 'Available' },
  taken: { icon: 'close-circle', tone: 'danger', text: 'That username is already taken' },
  invalid: {
    icon: 'close-circle',
    tone: 'danger',
    text: '3–30 letters, numbers, dots, hyphens, or underscores',
  },
} as const;

/** The name people are found by, with a word on whether it is free. */
export function UsernameField(props: {
  value: string;
  /**
   * Gets the text in lower case, whatever was typed: 'Anna' arrives as 'anna'.
   */
  onChange: (name: string) => void;
  me: string;
  /** The name in force. */
  own: string;
}) {
  const { value, onChange, me, own } = props;
  const colors = useSurfaceColors();
  const note = NOTES[useUsernameCheck(value, me, own)];
  return (
    <Column gap="xs">
      <TextField
        label="Username"
        value={value}
        onChangeText={(text) => onChange(text.toLowerCase())}
        placeholder="e.g. johndoe"
        maxLength={30}
        autoCapitalize="none"
        autoCorrect={false}
        end={note && <Ionicons aria-hidden name={note.icon} size={20} color={colors[note.tone]} />}
      />
      {!!note?.text && (
        <Words kind="caption" tone={note.tone} accessibilityLiveRegion="polite">
          {note.text}
        </Words>
      )}
    </Column>
  );
}
