import { Stack } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import BackButtonHandler from '@/components/shell/BackButtonHandler';
import BottomTabBar from '@/components/shell/BottomTabBar';
import { ModerationNotice } from '@/components/shell/ModerationNotice';
import { PageTipsHost } from '@/components/shell/PageTipsHost';
import { namedScreens, sharedOptions } from '@/components/shell/stackScreens';
import { TermsGate } from '@/components/shell/TermsGate';
import { UpdateHost } from '@/components/shell/UpdateHost';
import { WhatsNewHost } from '@/components/shell/WhatsNew';
import { usePendingNavigation } from '@/lib/navigation';
import { useTheme } from '@/lib/theme';

/** A link that starts the app at a deeper screen has the inbox beneath it. */
export const unstable_settings = { initialRouteName: 'index' };

/** Everything behind sign-in: the stack, the tab bar under it, and what outlives every screen. */
export default function AppLayout() {
  const { surface } = useTheme();
  const { bottom } = useSafeAreaInsets();
  usePendingNavigation();

  const inset = { backgroundColor: surface, paddingBottom: bottom };
  return (
    <View style={[styles.window, { backgroundColor: surface }]}>
      <BackButtonHandler />
      <View style={styles.stack}>
        <Stack screenOptions={{ ...sharedOptions, contentStyle: inset }}>
          {namedScreens.map(({ name, options, edgeToEdge }) => (
            <Stack.Screen
              key={name}
              name={name}
              options={{ ...options, contentStyle: edgeToEdge ? { backgroundColor: surface } : inset }}
            />
          ))}
        </Stack>
      </View>
      <BottomTabBar />
      <PageTipsHost />
      <UpdateHost />
      <WhatsNewHost />
      <ModerationNotice />
      <TermsGate />
    </View>
  );
}

const styles = StyleSheet.create({ window: { flex: 1 }, stack: { flex: 1 } });
