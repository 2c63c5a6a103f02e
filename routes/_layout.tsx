import { Slot } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { StyleSheet } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import SplashScreen from '@/components/shell/SplashScreen';
import { useAppStart } from '@/components/shell/useAppStart';
import { useStartRoute } from '@/components/shell/useStartRoute';
import { ActionSheetProvider } from '@/components/ui/ActionSheet';
import { PrefsProvider } from '@/components/ui/PrefsProvider';
import { ToastProvider } from '@/components/ui/Toast';
import { ThemeProvider } from '@/lib/theme';

export default function RootLayout() {
  const start = useAppStart();
  if (!start.ready) {
    return (
      <GestureHandlerRootView style={styles.fill}>
        <StatusBar style="light" />
        <SplashScreen />
      </GestureHandlerRootView>
    );
  }
  return (
    <GestureHandlerRootView style={styles.fill}>
      <KeyboardProvider>
        <SafeAreaProvider>
          <ThemeProvider>
            <PrefsProvider>
              <ToastProvider>
                <ActionSheetProvider>
                  <Screens {...start} />
                </ActionSheetProvider>
              </ToastProvider>
            </PrefsProvider>
          </ThemeProvider>
        </SafeAreaProvider>
      </KeyboardProvider>
    </GestureHandlerRootView>
  );
}

function Screens({ session, onboarded }: ReturnType<typeof useAppStart>) {
  useStartRoute(session !== null, onboarded);
  return <Slot />;
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
