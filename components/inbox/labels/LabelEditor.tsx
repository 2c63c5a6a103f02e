/*
 * Draws the form for a new or an existing label without keeping any state of its own. The owner
 * holds the draft, gets a whole new one through `onChange` at each edit, and must pass it back for
 * the edit to show. Whether the draft has an id decides the title and the button text, and a
 * `null` draft hides the sheet.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { theme as palette, space, useSurfaceColors } from '@/lib/look/theme';
import { LABEL_COLORS, LABEL_NAME_MAX } from '@/queries/chat/chatExtras';

export interface LabelDraft {
  /** `null` for a new label. */
  id: string | null;
  /**
   * Held as typed, spaces included; trimming happens here just to see whether the name is blank.
   */
  name: string;
  /**
   * Matched against `LABEL_COLORS` by exact text, so a value outside that list leaves every swatch
   * unchecked.
   */
  color: string;
}

/** Name and colour of a label. */
export function LabelEditor(props: {
  draft: LabelDraft | null;
  saving: boolean;
  /**
   * Receives a copy with one field replaced. Typing "k" after "Wor" on a draft with id `null`
   * gives the name "Work" and keeps the `null`, so a new label stays new.
   */
  onChange: (draft: LabelDraft) => void;
  /**
   * Also called by the keyboard's done key, which doesn't pass the button's `disabled` test, so
   * the handler can be reached with a blank name or during a save.
   */
  onSave: () => void;
  onClose: () => void;
}) {
  const { draft, saving, onChange, onSave, onClose } = props;
  const colors = useSurfaceColors();
  return (
    <Sheet visible={!!draft} onClose={onClose} style={styles.sheet}>
      {draft && (
        <>
          <Text style={[styles.title, { color: colors.text }]}>{draft.id ? 'Edit label' : 'New label'}</Text>
          <TextField
            value={draft.name}
            onChangeText={(name) => onChange({ ...draft, name })}
            placeholder="Label name"
            maxLength={LABEL_NAME_MAX}
            autoFocus
            returnKeyType="done"
            onSubmitEditing={onSave}
          />
          <View style={styles.colors}>
            {LABEL_COLORS.map((color) => (
              <Pressable
                key={color}
                onPress={() => onChange({ ...draft, color })}
                accessibilityRole="radio"
                accessibilityLabel={`Colour ${color}`}
                aria-checked={draft.color === color}
                style={[styles.swatch, { backgroundColor: color }, draft.color === color && styles.chosen]}
              >
                {draft.color === color && <Ionicons name="checkmark" size={20} color={palette.white} />}
              </Pressable>
            ))}
          </View>
          <Button
            label={draft.id ? 'Save' : 'Add label'}
            disabled={saving || !draft.name.trim()}
            busy={saving}
            onPress={onSave}
          />
        </>
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  sheet: { paddingHorizontal: space.l },
  title: { fontSize: 18, fontWeight: '700', marginBottom: space.m },
  colors: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s, marginVertical: space.l },
  swatch: { width: 34, height: 34, borderRadius: 17, alignItems: 'center', justifyContent: 'center' },
  chosen: { borderWidth: 3, borderColor: 'rgba(255,255,255,0.75)' },
});
