/*
 * Puts the account page together: details, password form, deletion button and, on Android, the app
 * lock. The `reset` route parameter moves the password form to the top and is handed on to it.
 */
import { useLocalSearchParams } from 'expo-router';
import { AccountDetails } from '@/components/settings/account/AccountDetails';
import { AppLockSettings } from '@/components/settings/account/AppLockSettings';
import { ChangePassword } from '@/components/settings/account/ChangePassword';
import { DeleteAccount } from '@/components/settings/account/DeleteAccount';
import { Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { platformName } from '@/platform/device';

export function AccountSettings() {
  // Route parameters are text, so the match is exact: `?reset=1` gives true, while `?reset=true`
  // or no parameter gives false.
  const reset = useLocalSearchParams<{ reset?: string }>().reset === '1';
  const password = (
    <Section title="CHANGE PASSWORD">
      <ChangePassword reset={reset} />
    </Section>
  );
  return (
    <Screen scroll>
      {/* Who came through the link of a password mail came for this. */}
      {reset && password}
      <AccountDetails />
      {!reset && password}
      {platformName === 'android' && <AppLockSettings />}
      <DeleteAccount />
    </Screen>
  );
}
