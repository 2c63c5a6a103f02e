/*
 * Starts the app and decides on each render what can be seen and used. Until both the start and
 * the lock state are known, a splash stands in for the whole tree. After that a lock, a ban or an
 * owed second factor turns on Inert around the routed screens and removes the banner and the
 * incoming-call listener, while the route slot keeps its place. The gate screens come after the
 * routes in the tree, with LockScreen last.
 */
import { Slot } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { MfaPrompt } from '@/components/account/auth/MfaPrompt';
import { CallDock } from '@/components/calls/dock/CallDock';
import { IncomingCallListener } from '@/components/calls/incoming/IncomingCallListener';
import { LayoutDirection } from '@/components/shell/frame/LayoutDirection';
import { ScreenFailure } from '@/components/shell/frame/ScreenBoundary';
import StatusBarSync from '@/components/shell/frame/StatusBarSync';
import LockScreen from '@/components/shell/gates/LockScreen';
import ScreenSecurityGuard from '@/components/shell/gates/ScreenSecurityGuard';
import SuspendedScreen from '@/components/shell/gates/SuspendedScreen';
import { useAppLock } from '@/components/shell/gates/useAppLock';
import { SuspendedContext, useGates, useSessionGate } from '@/components/shell/gates/useGates';
import InAppBanner from '@/components/shell/notices/InAppBanner';
import OfflineNotice from '@/components/shell/notices/OfflineNotice';
import SplashScreen from '@/components/shell/start/SplashScreen';
import { useAppStart } from '@/components/shell/start/useAppStart';
import { useCodeAhead } from '@/components/shell/start/useCodeAhead';
import { useStartRoute } from '@/components/shell/start/useStartRoute';
import { ActionSheetProvider } from '@/components/ui/ActionSheet';
import { Inert } from '@/components/ui/Covered';
import { PrefsProvider } from '@/components/ui/PrefsProvider';
import { ToastProvider, toast } from '@/components/ui/Toast';
import { LockedContext } from '@/components/ui/TopModal';
import { useDockSession } from '@/lib/calls/callDock';
import { ThemeProvider } from '@/lib/look/theme';
import { GestureRoot } from '@/platform/gestures';
import { loadIconFont } from '@/platform/iconFont';
import { KeyboardProvider } from '@/platform/keyboard';
import { waitForCode } from '@/platform/lateCode';
import { holdSplash } from '@/platform/splash';
import { readSettings } from '@/services/settings/prefsSync';

// These calls run once as the module loads, before the first render.
holdSplash();
loadIconFont();
waitForCode(() => toast('This needs a connection. It opens as soon as you’re back online.'));

/** For what throws outside any screen. */
export const ErrorBoundary = ScreenFailure;

/** The outermost frame: it starts the app, knows who is there, and keeps the gates in front of the screens. */
export default function RootLayout() {
  // The order of these hooks matters: onAuthEvent from the gates goes into the start, and the
  // session that comes out goes into the second-factor check.
  const lock = useAppLock();
  const isHidden = lock.locked || lock.away;
  const { ban, onAuthEvent } = useGates(isHidden);
  const { known, session, onboarded } = useAppStart(onAuthEvent);
  const owesSecondFactor = useSessionGate(session);

  // This return must stay below the hooks, since React needs the same hooks on each render.
  // Providers is not mounted yet, so the splash can't use the theme, preferences or toasts from
  // it.
  if (!known || !lock.known) {
    return (
      <GestureRoot style={styles.fill}>
        <StatusBar style="light" />
        <SplashScreen />
      </GestureRoot>
    );
  }
  // Being away hides but does not gate: with away true and nothing else set, isHidden is true and
  // isGated false, so the incoming-call listener stays mounted.
  const isGated = lock.locked || ban !== null || owesSecondFactor;
  return (
    <LockedContext value={isHidden}>
      <Providers>
        <StatusBarSync />
        <ScreenSecurityGuard />
        <SuspendedContext value={ban !== null}>
          <Screens signedIn={session !== null} onboarded={onboarded} isGated={isGated} />
        </SuspendedContext>
        {session && !ban && <CallDock />}
        <OfflineNotice />
        {!isGated && (
          <>
            <InAppBanner session={session} />
            <IncomingCallListener session={session} />
          </>
        )}
        {!lock.locked && session && owesSecondFactor && <MfaPrompt session={session} />}
        {!lock.locked && session && ban && <SuspendedScreen reason={ban.reason} until={ban.expires_at} />}
        <LockScreen locked={lock.locked} away={lock.away} onUnlock={lock.unlock} />
      </Providers>
    </LockedContext>
  );
}

/**
 * Order counts: toasts and action sheets sit innermost, where they can read the theme, preferences
 * and layout direction above them.
 */
function Providers({ children }: { children: ReactNode }) {
  return (
    <GestureRoot style={styles.fill}>
      <KeyboardProvider>
        <SafeAreaProvider>
          <ThemeProvider readSettings={readSettings}>
            <PrefsProvider>
              <LayoutDirection>
                <ToastProvider>
                  <ActionSheetProvider>{children}</ActionSheetProvider>
                </ToastProvider>
              </LayoutDirection>
            </PrefsProvider>
          </ThemeProvider>
        </SafeAreaProvider>
      </KeyboardProvider>
    </GestureRoot>
  );
}

/**
 * Kept apart from RootLayout so that a change in the docked call re-renders this part alone.
 */
function Screens({
  signedIn,
  onboarded,
  isGated,
}: {
  signedIn: boolean;
  onboarded: boolean;
  isGated: boolean;
}) {
  useStartRoute(signedIn, onboarded);
  useCodeAhead(signedIn);
  // A call that isn't minimized makes the screens inert; once minimized they respond again, unless
  // isGated holds.
  const { session: call, minimized } = useDockSession();
  return (
    <Inert when={isGated || (!!call && !minimized)}>
      <Slot />
    </Inert>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
