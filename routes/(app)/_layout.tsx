import { Stack, useSegments } from 'expo-router';
import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import BackButtonHandler from '@/components/shell/frame/BackButtonHandler';
import BottomTabBar from '@/components/shell/frame/BottomTabBar';
import { withBoundary } from '@/components/shell/frame/ScreenBoundary';
import { fillsWindow, namedScreens, sharedOptions } from '@/components/shell/frame/stackScreens';
import { ModerationNotice } from '@/components/shell/gates/ModerationNotice';
import { TermsGate } from '@/components/shell/gates/TermsGate';
import { SuspendedContext } from '@/components/shell/gates/useGates';
import { UpdateHost } from '@/components/shell/news/UpdateHost';
import { WhatsNewHost } from '@/components/shell/news/WhatsNewHost';
import { PageTipsHost } from '@/components/shell/notices/PageTipsHost';
import { useSafeStart } from '@/components/shell/start/useSafeStart';
import { Frame } from '@/components/ui/Frame';
import { LockedContext } from '@/components/ui/TopModal';
import { useTheme } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import { OverFrameHost } from '@/platform/overFrame';
import { usePendingNavigation } from '@/services/start/navigation';

/** A link that starts the app at a deeper screen has the inbox beneath it. */
export const unstable_settings = { anchor: 'index' };

/**
 * Everything behind sign-in, made anew for each person. A signed-out one stands here for a moment, before they are
 * sent to sign in, and one who owes their second factor stands here behind its prompt.
 */
export default function AppLayout() {
  const me = useMyUserId();
  // A suspended account is refused everything, so its screens begin when that is over.
  const isSuspended = useContext(SuspendedContext);
  return me && !isSuspended ? <SignedInApp key={me} /> : null;
}

/** The stack, the tab bar under it, and what outlives every screen. */
function SignedInApp() {
  const { surface } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const segments = useSegments() as string[];
  const safe = useSafeStart();
  usePendingNavigation(useContext(LockedContext));

  const inset = { backgroundColor: surface, paddingBottom: bottom };
  return (
    <View style={styles.fill}>
      <TermsGate>
        <Frame fillsWindow={fillsWindow(segments)}>
          <BackButtonHandler />
          <View style={styles.fill}>
            {safe && (
              <Stack screenLayout={withBoundary} screenOptions={{ ...sharedOptions, contentStyle: inset }}>
                {namedScreens.map(({ name, options, edgeToEdge }) => (
                  <Stack.Screen
                    key={name}
                    name={name}
                    options={{ ...options, contentStyle: edgeToEdge ? { backgroundColor: surface } : inset }}
                  />
                ))}
              </Stack>
            )}
          </View>
          <BottomTabBar />
        </Frame>
        <OverFrameHost />
      </TermsGate>
      <PageTipsHost />
      <UpdateHost />
      <WhatsNewHost />
      <ModerationNotice />
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
