import type { Ref } from 'react';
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

const isWeb = Platform.OS === 'web';

/** A field of several lines that is as high as its text, up to the `maxHeight` of its style. */
export function GrowingInput({
  style,
  ...input
}: TextInputProps & { ref?: Ref<TextInputInstance>; style?: StyleProp<TextStyle> }) {
  if (!isWeb) return <TextInput {...input} multiline style={style} />;
  const { color: _color, ...look } = StyleSheet.flatten(style) ?? {};
  return (
    <View style={styles.place}>
      {/* A browser's field doesn't grow by itself: the same text behind it gives it its height. */}
      <Text aria-hidden style={[look, styles.measure]}>
        {`${input.value ?? ''}\u200B`}
      </Text>
      <TextInput {...input} multiline style={[style, styles.field]} />
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flex: 1, minWidth: 0 },
  measure: { opacity: 0, overflow: 'hidden', pointerEvents: 'none' },
  // Whoever uses it shows the focus, so the browser's own ring is left out. Its width counts only for a solid one.
  field: { ...StyleSheet.absoluteFill, outlineStyle: 'solid', outlineWidth: 0 },
});
