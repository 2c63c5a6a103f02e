import { createContext, type ReactNode, useContext, useEffect } from 'react';
import { Keyboard, Platform, StyleSheet, View } from 'react-native';

const CoveredContext = createContext(false);

/** Whether something lies over this part of the screen. Its sheets and dialogs wait meanwhile. */
export const useIsCovered = () => useContext(CoveredContext);

/** Keeps a screen with all that was typed and picked, while nothing of it can be seen, heard or reached. */
export function Covered({ when, children }: { when: boolean; children: ReactNode }) {
  useEffect(() => {
    if (when) Keyboard.dismiss();
  }, [when]);
  return (
    <View style={[styles.fill, when && styles.covered]} aria-hidden={when} collapsable={false}>
      <CoveredContext value={when}>{children}</CoveredContext>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  // In a browser only this stops the Tab key; on a phone it would cost lists their place.
  covered: Platform.OS === 'web' ? { display: 'none' } : { opacity: 0, pointerEvents: 'none' },
});
