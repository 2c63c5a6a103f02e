import { Stack } from 'expo-router';
import { DarkTheme, theme } from '@/lib/look/theme';

/** Nobody's settings are known yet: the sign-in pages are dark for everybody. */
export default function AuthLayout() {
  return (
    <DarkTheme>
      <Stack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: theme.dark } }} />
    </DarkTheme>
  );
}
