/*
 * Builds the main settings page: the profile card, the groups of links taken from `hubGroups`, a
 * help section and the sign-out row. The link rows only navigate, while the help rows also drive
 * page tips, news and the update check. The tips switch is the one piece of local state; it
 * mirrors a stored value that is read again whenever the page gains focus.
 */
import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { hubGroups } from '@/components/settings/hub/hubGroups';
import { ProfileCard } from '@/components/settings/hub/ProfileCard';
import { ICON_COLORS } from '@/components/settings/page/controls';
import { latestWhatsNew, whatsNew } from '@/components/shell/news/whatsNew';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { toast } from '@/components/ui/Toast';
import { APP_BUILD, APP_VERSION } from '@/lib/device/appVersion';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { pageTips, usePageTips } from '@/lib/tips/pageTips';
import { signOut } from '@/services/account/account';
import { checkForUpdate } from '@/services/start/appUpdate';

/**
 * Lives outside the component because it needs no hooks or state. Declining ends it before
 * `signOut` is called, and a failure is returned as `error` and shown in an alert.
 */
const confirmSignOut = async () => {
  const isSure = await confirmDestructive(
    'Sign out?',
    'You can sign in again any time. Messages that haven’t been sent yet are removed from this device.',
    'Sign out',
  );
  if (!isSure) return;
  const { error } = await signOut();
  if (error) showAlert('Could not sign out', error.message);
};

export function SettingsHub() {
  const router = useRouter();
  // Shown as on until the stored value arrives.
  const [tipsOn, setTipsOn] = useState(true);
  usePageTips('settings');
  useFocusEffect(
    useCallback(() => {
      // The braces keep the promise from being returned, since `useFocusEffect` takes a returned
      // value for a cleanup function. The empty dependency list matters too: a new callback on
      // each render would read the store again each time.
      pageTips.isEnabled().then(setTipsOn);
    }, []),
  );

  // The switch moves first and the store follows without being awaited, so the tap feels
  // immediate.
  const handleTips = (on: boolean) => {
    setTipsOn(on);
    pageTips.setEnabled(on);
  };
  // Switch and toast react at once. The reset is awaited before tips are enabled, so the two
  // changes to the store run one after the other.
  const showTipsAgain = async () => {
    setTipsOn(true);
    toast('Tips will show again on each page', 'success');
    await pageTips.reset();
    await pageTips.setEnabled(true);
  };
  const handleUpdate = async () => {
    const update = await checkForUpdate({ force: true });
    // `null` and `undefined` mean different things here: up to date, and check failed. A loose `==
    // null` would match both and show two toasts. When an update is found, neither toast appears.
    if (update === null) toast("You're on the latest version", 'success');
    if (update === undefined) toast('Could not check for updates. Try again later.', 'error');
  };

  return (
    <Screen scroll>
      <ProfileCard />
      {hubGroups.map((rows) => (
        <Section key={rows[0]!.to}>
          {rows.map(({ title, subtitle, icon, color, to }) => (
            <Row
              key={to}
              title={title}
              subtitle={subtitle}
              icon={icon}
              iconColor={color}
              onPress={() => router.push(`/(app)${to}`)}
            />
          ))}
        </Section>
      ))}
      <Section title="Help">
        <Row
          title="What's new"
          subtitle={`The highlights of build ${latestWhatsNew()?.build ?? APP_BUILD}`}
          icon="megaphone-outline"
          iconColor={ICON_COLORS.appearance}
          onPress={() => whatsNew.open() || toast('Nothing new to show yet')}
        />
        <Row
          title="Privacy checkup"
          subtitle="Walk through the settings that matter most"
          icon="shield-checkmark-outline"
          iconColor={ICON_COLORS.privacy}
          onPress={() => router.push('/(app)/privacy-setup')}
        />
        <Row
          title="Terms & policies"
          subtitle="Terms, privacy, community guidelines and more"
          icon="document-text-outline"
          iconColor={ICON_COLORS.advanced}
          onPress={() => router.push('/(app)/settings/legal')}
        />
        <Row
          title="Page tips"
          subtitle="A short card the first time you open a page, and when it has something new"
          icon="bulb-outline"
          iconColor={ICON_COLORS.discovery}
          on={tipsOn}
          onChange={handleTips}
        />
        <Row
          title="Show all tips again"
          icon="refresh-outline"
          iconColor={ICON_COLORS.advanced}
          accessory={null}
          onPress={showTipsAgain}
        />
        <Row
          title="Check for updates"
          subtitle={`Vantiro ${APP_VERSION} · build ${APP_BUILD}`}
          icon="rocket-outline"
          iconColor={ICON_COLORS.appearance}
          onPress={handleUpdate}
        />
      </Section>
      <Section>
        <Row title="Sign out" icon="log-out-outline" destructive onPress={confirmSignOut} />
      </Section>
    </Screen>
  );
}
