import { type ReactNode, useEffect, useRef } from 'react';
import { type GestureResponderEvent, Platform, type StyleProp, Text, type TextStyle } from 'react-native';

const HOLD_MS = 350;
/** A finger that goes further than this wants something else. */
const STILL = 10;

/** A run of text that takes a tap and a long press. Texts of a browser know only the tap by themselves. */
export function LinkText(props: {
  style: StyleProp<TextStyle>;
  onPress: () => void;
  onLongPress: () => void;
  children: ReactNode;
}) {
  const { style, onPress, onLongPress, children } = props;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const from = useRef({ pageX: 0, pageY: 0 });
  const wasHeld = useRef(false);
  const stop = () => clearTimeout(timer.current);
  useEffect(() => stop, []);

  const inBrowser = {
    onStartShouldSetResponder: () => true,
    onResponderGrant({ nativeEvent }: GestureResponderEvent) {
      from.current = nativeEvent;
      wasHeld.current = false;
      timer.current = setTimeout(() => {
        wasHeld.current = true;
        onLongPress();
      }, HOLD_MS);
    },
    onResponderMove({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) {
      if (Math.hypot(pageX - from.current.pageX, pageY - from.current.pageY) > STILL) stop();
    },
    onResponderRelease: stop,
    onResponderTerminate: stop,
  };
  return (
    <Text
      accessibilityRole="link"
      style={style}
      // The click that ends a long press isn't meant.
      onPress={() => !wasHeld.current && onPress()}
      {...(Platform.OS === 'web' ? (inBrowser as object) : { onLongPress })}
    >
      {children}
    </Text>
  );
}
