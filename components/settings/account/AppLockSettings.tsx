/*
 * Shows the app lock switch and, while the lock is on, the options that depend on it. Values come
 * from `useAppLockConfig` and changes go straight to the setters of the same module, so there is
 * no save step here. Switching the lock in either direction has to pass `authenticate` first; the
 * other two options don't ask.
 */
import { useEffect, useState } from 'react';
import { RadioSetting } from '@/components/settings/page/controls';
import { Row, Section } from '@/components/ui/Row';
import {
  authenticate,
  isBiometricAvailable,
  LOCK_TIMEOUTS,
  setAppLockEnabled,
  setAppLockTimeout,
  setHideInAppSwitcher,
  useAppLockConfig,
} from '@/lib/user/appLock';

/** The lock of the app on this phone. Only its owner switches it. */
export function AppLockSettings() {
  const { enabled, hideInSwitcher, timeoutMs } = useAppLockConfig();
  const [hasBiometric, setHasBiometric] = useState(false);
  // Checked once on mount, so a fingerprint added while this page is open doesn't change the
  // subtitle. `void` keeps the promise from being returned, since React expects a cleanup function
  // or nothing from an effect.
  useEffect(() => void isBiometricAvailable().then(setHasBiometric), []);

  const handleToggle = async (on: boolean) => {
    // Authentication must come before the write. If it yields false nothing is stored, and the
    // switch keeps showing `enabled`.
    if (await authenticate(on ? 'Enable app lock' : 'Disable app lock')) await setAppLockEnabled(on);
  };

  return (
    <>
      <Section title="APP LOCK">
        <Row
          title="Require biometric to open Vantiro"
          subtitle={
            hasBiometric
              ? 'Hides everything in the app until you unlock'
              : 'Uses your device passcode (no fingerprint or face set up)'
          }
          on={enabled}
          onChange={handleToggle}
        />
        {enabled && (
          <Row
            title="Hide content in recent apps"
            subtitle="Recent apps shows a blank preview. Android also blocks screenshots while this is on."
            on={hideInSwitcher}
            onChange={setHideInAppSwitcher}
          />
        )}
      </Section>
      {enabled && (
        <RadioSetting
          title="Lock again"
          options={LOCK_TIMEOUTS}
          value={timeoutMs}
          onChange={setAppLockTimeout}
        />
      )}
    </>
  );
}
