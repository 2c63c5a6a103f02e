/*
 * Holds the sections of a privacy checkup, one component for each step. Their PrefSwitch rows only
 * add to the changes shared through SettingsProvider, so these steps must be rendered inside it
 * and need a later save. App lock and notification permission go another way: they ask the device
 * first and act on its answer straight away, outside that save.
 */
import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { PrefSwitch } from '@/components/settings/page/controls';
import { WhoRow } from '@/components/settings/privacy/WhoRow';
import { Row, Section } from '@/components/ui/Row';
import { authenticate, isBiometricAvailable, setAppLockEnabled, useAppLockConfig } from '@/lib/user/appLock';
import { peekMyUserId } from '@/lib/user/session';
import { platformName } from '@/platform/device';
import { canBlockCapture } from '@/platform/screenCapture';
import { registerPushToken, requestNotificationPermissions } from '@/services/notifications/notifications';

export const VisibilityStep = () => (
  <Section>
    <PrefSwitch name="show_last_seen" label="Show my last seen" description="When you were last online" />
    <PrefSwitch name="hide_online_status" inverted label="Show when I'm online" />
    <PrefSwitch
      name="show_read_receipts"
      label="Send read receipts"
      description="Off: you also won't see when others read your messages"
    />
    <WhoRow name="show_photo_to" label="Profile photo" />
    <WhoRow name="show_phone_to" label="Phone number" />
  </Section>
);

export const ContactStep = () => (
  <Section>
    <WhoRow name="who_can_message" label="Who can message me" />
    <WhoRow name="who_can_call_me" label="Who can call me" />
    <WhoRow name="who_can_add_to_groups" label="Who can add me to groups" />
    <PrefSwitch name="hide_from_search" inverted label="Let people find me in search" />
  </Section>
);

/**
 * Mixes both kinds of setting: the two PrefSwitch rows wait for the save, the app lock row does
 * not. Where capture cannot be blocked, only the description changes; the switch can still be set.
 */
export function SecurityStep() {
  const router = useRouter();
  return (
    <Section>
      {platformName === 'android' && <AppLockRow />}
      <PrefSwitch
        name="block_screenshots"
        label="Block screenshots"
        description={
          canBlockCapture
            ? 'Stops screenshots and screen recording inside the app'
            : 'Works in the phone app only: a browser can’t stop screenshots'
        }
      />
      <PrefSwitch
        name="hide_notification_preview"
        label="Hide message previews"
        description="Notifications say you have a message without showing it"
      />
      <Row
        title="Two-step verification"
        subtitle="Ask for a code from your authenticator app when you sign in"
        onPress={() => router.push('/(app)/two-factor')}
      />
    </Section>
  );
}

/** Only the phone's owner switches the lock; it takes effect at once. */
function AppLockRow() {
  const { enabled } = useAppLockConfig();
  const [hasBiometric, setHasBiometric] = useState(false);
  // The check is asynchronous, so the subtitle names the device passcode until it has answered,
  // and goes on doing so if the answer is false.
  useEffect(() => void isBiometricAvailable().then(setHasBiometric), []);
  const toggleAppLock = async (on: boolean) => {
    // Turning the lock off asks for authentication just as turning it on does. When that is
    // refused nothing is stored, and the switch, which reads enabled from the config, keeps its
    // position.
    if (await authenticate(on ? 'Turn on app lock' : 'Turn off app lock')) await setAppLockEnabled(on);
  };
  return (
    <Row
      title="App lock"
      subtitle={`Your ${hasBiometric ? 'fingerprint or face' : 'device passcode'} opens Vantiro; nothing shows until you unlock`}
      on={enabled}
      onChange={toggleAppLock}
    />
  );
}

export function AlertsStep() {
  const router = useRouter();
  // Reflects only what was answered during this visit: it starts as idle, even if the permission
  // was given earlier, until the row is tapped.
  const [state, setState] = useState<'idle' | 'granted' | 'denied'>('idle');
  const turnOnNotifications = async () => {
    // Every answer other than 'granted' counts as denied, which turns the subtitle into a pointer
    // to the phone settings.
    const granted = (await requestNotificationPermissions()) === 'granted';
    setState(granted ? 'granted' : 'denied');
    // Read after the permission prompt has closed, so the id is the current one at that moment.
    // With no user there is nobody to register the token for, and the row still shows the granted
    // state.
    const me = peekMyUserId();
    // The next start registers it again.
    if (granted && me) registerPushToken(me).catch(() => {});
  };
  return (
    <Section>
      <Row
        title={state === 'granted' ? 'Notifications are on' : 'Turn on notifications'}
        subtitle={
          state === 'denied'
            ? 'Blocked — allow notifications for Vantiro in your phone settings'
            : 'Messages, calls, follows and likes'
        }
        icon={state === 'granted' ? 'checkmark-circle' : 'notifications-outline'}
        onPress={turnOnNotifications}
      />
      <Row
        title="Choose what notifies you"
        icon="options-outline"
        onPress={() => router.push('/(app)/settings/notifications')}
      />
    </Section>
  );
}
