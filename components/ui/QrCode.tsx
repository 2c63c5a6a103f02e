import { lazy, Suspense } from 'react';
import { StyleSheet, View } from 'react-native';
import { radius, space, theme } from '@/lib/look/theme';

const Code = lazy(() => import('react-native-qrcode-svg'));

const SIZE = 200;

/** A code for another phone's camera: dark on white in every scheme, with the quiet edge that scanners need. */
export function QrCode({ value }: { value: string }) {
  return (
    <View style={styles.ground}>
      {value !== '' && (
        <Suspense fallback={null}>
          <Code value={value} size={SIZE} color={theme.text} backgroundColor={theme.white} ecl="M" />
        </Suspense>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  ground: {
    width: SIZE + 2 * space.l,
    height: SIZE + 2 * space.l,
    borderRadius: radius.m,
    backgroundColor: theme.white,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
