/*
 * Lets a part of a message's text, or all of it, be copied from a field. The field reports each
 * selection as offsets, which are kept in state and cut out of the text for the "Copy selection"
 * button. Both buttons go through the same copy step, which closes the sheet only after success.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { toast } from '@/components/ui/Toast';
import { success } from '@/lib/feedback/haptics';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { copyText } from '@/platform/clipboard';

/**
 * One shared object, so setting it again while it is already set causes no further render.
 */
const NOTHING = { start: 0, end: 0 };

/** A message's text in a field, where the system's own handles select a part of it. */
export function SelectTextSheet({ text, onClose }: { text: string | null; onClose: () => void }) {
  const colors = useSurfaceColors();
  const [selection, setSelection] = useState(NOTHING);
  // Offsets belong to one text. Kept for the next, 0 to 5 would pick its first five characters
  // although nobody selected them.
  useEffect(() => {
    if (text !== undefined) setSelection(NOTHING);
  }, [text]);

  // An empty part, or a falsy answer from copyText, ends here with the sheet still open and no
  // message from this function.
  const copy = async (part: string) => {
    if (!part || !(await copyText(part))) return;
    success();
    toast('Copied', 'success');
    onClose();
  };
  // In "Hello world" the offsets 6 and 11 give "world". A bare cursor has equal offsets, gives an
  // empty string and so disables the button.
  const chosen = (text ?? '').slice(selection.start, selection.end);
  return (
    <Sheet visible={text !== null} onClose={onClose} style={styles.sheet}>
      <SheetTitle title="Select text" subtitle="Hold a word, drag the handles, then copy." />
      <ScrollView style={styles.scroll}>
        <View style={styles.line}>
          <GrowingInput
            // Editable, so that its text can be selected on every phone; what is typed goes nowhere.
            value={text ?? ''}
            onChangeText={() => {}}
            showSoftInputOnFocus={false}
            inputMode="none"
            accessibilityLabel="Message text"
            onSelectionChange={({ nativeEvent }) => setSelection(nativeEvent.selection)}
            style={[styles.field, { color: colors.text, backgroundColor: colors.field }]}
          />
        </View>
      </ScrollView>
      <View style={styles.buttons}>
        <Button label="Copy all" kind="secondary" onPress={() => copy(text ?? '')} style={styles.button} />
        <Button
          label="Copy selection"
          disabled={!chosen}
          onPress={() => copy(chosen)}
          style={styles.button}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  sheet: { maxHeight: '85%' },
  scroll: { flexGrow: 0, flexShrink: 1, maxHeight: 420, marginHorizontal: space.l },
  line: { flexDirection: 'row' },
  field: { ...type.row, flex: 1, borderRadius: radius.m, padding: space.m, minHeight: 120 },
  buttons: { flexDirection: 'row', gap: space.s, padding: space.l },
  button: { flex: 1 },
});
