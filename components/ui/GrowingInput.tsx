import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import {
  Platform,
  type StyleProp,
  StyleSheet,
  Text,
  TextInput,
  type TextInputInstance,
  type TextInputProps,
  type TextStyle,
  View,
} from 'react-native';
import { getPrefs } from '@/lib/settings/prefs';
import { offerFocus } from '@/platform/keys';

const isWeb = Platform.OS === 'web';

interface GrowingInputProps extends TextInputProps {
  ref?: Ref<TextInputInstance>;
  style?: StyleProp<TextStyle>;
  /** Makes it a field for messages. With a keyboard at hand it has the focus at once, and Enter without Shift sends. */
  onSend?: () => void;
}

/** A field of several lines that is as high as its text, up to the `maxHeight` of its style. */
export function GrowingInput({ style, onSend, ref, ...input }: GrowingInputProps) {
  const field = useRef<TextInputInstance>(null);
  useImperativeHandle(ref, () => field.current!);
  const isForMessages = !!onSend;
  useEffect(() => (isForMessages ? offerFocus(field.current) : undefined), [isForMessages]);

  if (!isWeb) return <TextInput ref={field} {...input} multiline style={style} />;

  const onKeyPress: TextInputProps['onKeyPress'] = (event) => {
    const pressed: { key: string; shiftKey?: boolean; isComposing?: boolean } = event.nativeEvent;
    if (!onSend || pressed.key !== 'Enter' || pressed.shiftKey || pressed.isComposing) return;
    if (getPrefs().enter_to_send_on_web === false) return;
    event.preventDefault();
    onSend();
  };
  const { color: _color, ...look } = StyleSheet.flatten(style) ?? {};
  return (
    <View style={styles.place}>
      {/* A browser's field doesn't grow by itself: the same text behind it gives it its height. */}
      <Text aria-hidden style={[look, styles.measure]}>
        {`${input.value ?? ''}\u200B`}
      </Text>
      <TextInput ref={field} onKeyPress={onKeyPress} {...input} multiline style={[style, styles.field]} />
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flex: 1, minWidth: 0 },
  measure: { opacity: 0, overflow: 'hidden', pointerEvents: 'none' },
  // Whoever uses it shows the focus, so the browser's own ring is left out. Its width counts only for a solid one.
  field: { ...StyleSheet.absoluteFill, outlineStyle: 'solid', outlineWidth: 0 },
});
