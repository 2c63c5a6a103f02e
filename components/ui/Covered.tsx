import { createContext, type ReactNode, useContext, useEffect } from 'react';
import { Keyboard, Platform, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';

const CoveredContext = createContext(false);

/** Whether something lies over this part of the screen. Its sheets and dialogs wait meanwhile. */
export const useIsCovered = () => useContext(CoveredContext);

/** Keeps a screen with all that was typed and picked, while nothing of it can be seen, heard or reached. */
export function Covered({ when, children }: { when: boolean; children: ReactNode }) {
  const isCovered = useIsCovered() || when;
  useEffect(() => {
    if (when) Keyboard.dismiss();
  }, [when]);
  return (
    <Inert when={when} style={when && styles.covered}>
      <CoveredContext value={isCovered}>{children}</CoveredContext>
    </Inert>
  );
}

/** What stays in sight, or behind something opaque, and takes neither presses, keys nor a screen reader. */
export function Inert(props: { when: boolean; style?: StyleProp<ViewStyle>; children: ReactNode }) {
  const { when, style, children } = props;
  return (
    <View {...{ inert: when }} aria-hidden={when} collapsable={false} style={[styles.fill, style]}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  // It keeps its size, and so its lists keep their place.
  covered:
    Platform.OS === 'web' ? ({ visibility: 'hidden' } as ViewStyle) : { opacity: 0, pointerEvents: 'none' },
});
