import { Stack, useLocalSearchParams } from 'expo-router';
import { AppLockSettings } from '@/components/settings/AppLockSettings';
import { ChangePassword } from '@/components/settings/ChangePassword';
import { Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { space } from '@/lib/theme';
import { platformName } from '@/platform/device';

export default function AccountSettings() {
  const { reset } = useLocalSearchParams<{ reset?: string }>();
  return (
    <Screen scroll style={{ paddingTop: space.l }}>
      <Stack.Screen options={{ title: 'Account' }} />
      <Section title="CHANGE PASSWORD">
        <ChangePassword reset={reset === '1'} />
      </Section>
      {platformName === 'android' && <AppLockSettings />}
    </Screen>
  );
}
