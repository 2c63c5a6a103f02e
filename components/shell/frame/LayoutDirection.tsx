import { LocaleProvider } from 'expo-router';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { useRightToLeft } from '@/lib/look/useRightToLeft';

/** Tells the navigation, and in a browser every view, which way the layout runs. */
export function LayoutDirection({ children }: { children: ReactNode }) {
  const direction = useRightToLeft() ? 'rtl' : 'ltr';
  return (
    <LocaleProvider direction={direction}>
      <View {...{ dir: direction }} style={{ flex: 1 }}>
        {children}
      </View>
    </LocaleProvider>
  );
}
