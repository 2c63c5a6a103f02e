import Ionicons from '@expo/vector-icons/Ionicons';
import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { LoadView } from '@/components/ui/LoadView';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { useBusy } from '@/components/ui/useBusy';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { myUserId } from '@/lib/user/session';
import {
  type DeviceSessionRow,
  getSessionTtl,
  getThisDeviceId,
  listMySessions,
  revokeOtherSessions,
  revokeSession,
  SESSION_TTL_CHOICES,
  setSessionTtl,
} from '@/queries/account/deviceSessions';

interface Devices {
  current: DeviceSessionRow | undefined;
  others: DeviceSessionRow[];
}

const ICONS: Record<string, IconName> = {
  ios: 'phone-portrait-outline',
  android: 'phone-portrait-outline',
  web: 'desktop-outline',
};
const iconOf = ({ platform }: DeviceSessionRow) => ICONS[platform ?? ''] ?? 'hardware-chip-outline';

const describe = (active: string, { app_version: version }: DeviceSessionRow) =>
  version ? `${active} · v${version}` : active;

const ttlLabel = (days: number | null) =>
  SESSION_TTL_CHOICES.find((choice) => choice.days === days)?.label ?? `${days} days`;

/** Where the account is signed in, with a way to end it there. */
export function SessionsScreen() {
  const [devices, setDevices] = useState<Devices | null>();
  const [ttl, setTtl] = useState<number | null>(null);
  const [busy, run] = useBusy();
  const loads = useLatest();

  const load = useCallback(async () => {
    const isLatest = loads.start();
    const [me, thisDevice] = await Promise.all([myUserId(), getThisDeviceId()]);
    if (!me) return;
    const [{ data }, days] = await Promise.all([listMySessions(me), getSessionTtl(me)]);
    if (!isLatest()) return;
    setTtl(days);
    setDevices(
      data && {
        current: data.find((row) => row.device_id === thisDevice),
        others: data.filter((row) => row.device_id !== thisDevice),
      },
    );
  }, [loads]);
  useFocusEffect(useCallback(() => void load(), [load]));

  const handleSignOut = (row: DeviceSessionRow) =>
    showAlert(
      `Sign out ${row.device_label || 'this device'}?`,
      'That device loses access to your account and signs out the next time it opens Vantiro.',
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Sign out',
          style: 'destructive',
          onPress: () =>
            run(async () => {
              const error = await revokeSession(row.id);
              if (error) showAlert('Could not sign it out', error.message);
              await load();
            }),
        },
      ],
    );

  const handleSignOutAllOthers = () =>
    showAlert(
      'Sign out other devices?',
      "Every other device loses access to your account. You'll stay signed in here.",
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Sign out others',
          style: 'destructive',
          onPress: () =>
            run(async () => {
              const error = await revokeOtherSessions(await getThisDeviceId());
              if (error) showAlert('Could not sign them all out', error.message);
              await load();
            }),
        },
      ],
    );

  const takeTtl = async (days: number | null) => {
    const before = ttl;
    setTtl(days);
    const { signedOut, error } = await setSessionTtl(days);
    if (error) {
      setTtl(before);
      showAlert('Could not save', error.message);
      return;
    }
    if (signedOut > 0) {
      showAlert(
        'Done',
        signedOut === 1
          ? '1 inactive device was signed out.'
          : `${signedOut} inactive devices were signed out.`,
      );
    }
    await load();
  };
  const chooseTtl = () =>
    showAlert(
      'Sign out devices inactive for',
      "A device you haven't used for this long is signed out automatically.",
      [
        ...SESSION_TTL_CHOICES.map(({ label, days }) => ({
          text: days === ttl ? `✓ ${label}` : label,
          onPress: () => takeTtl(days),
        })),
        { text: 'Cancel', style: 'cancel' as const },
      ],
    );

  return (
    <Screen scroll>
      <LoadView value={devices} failure="Could not load your devices" onRetry={load}>
        {({ current, others }) => (
          <>
            {current && (
              <Section title="This device">
                <Row
                  icon={iconOf(current)}
                  title={current.device_label || 'Device'}
                  subtitle={describe('Active now', current)}
                  accessory={<CurrentBadge />}
                />
              </Section>
            )}
            <Section title="Automatic sign-out">
              <Row
                icon="timer-outline"
                title="Sign out devices inactive for"
                subtitle={ttlLabel(ttl)}
                onPress={chooseTtl}
              />
            </Section>
            {others.length > 0 && (
              <>
                <Section title="Other devices">
                  {others.map((row) => (
                    <Row
                      key={row.id}
                      icon={iconOf(row)}
                      title={row.device_label || 'Device'}
                      subtitle={describe(`Last active ${formatInboxTime(row.last_active)}`, row)}
                      accessory={<Ionicons name="close-circle-outline" size={22} color={theme.danger} />}
                      hint="Signs this device out"
                      disabled={busy}
                      onPress={() => handleSignOut(row)}
                    />
                  ))}
                </Section>
                <Button
                  kind="destructive"
                  label="Sign out all"
                  disabled={busy}
                  onPress={handleSignOutAllOthers}
                  style={styles.all}
                />
              </>
            )}
            {others.length === 0 && current && (
              <EmptyState
                icon="checkmark-circle-outline"
                title="No other devices"
                body="You're only signed in on this device."
              />
            )}
          </>
        )}
      </LoadView>
    </Screen>
  );
}

function CurrentBadge() {
  const colors = useSurfaceColors();
  return (
    <View style={[styles.badge, { backgroundColor: colors.tint }]}>
      <Text style={[styles.badgeText, { color: colors.accent }]}>Current</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  badge: { paddingHorizontal: space.s, paddingVertical: 3, borderRadius: radius.full },
  badgeText: { ...type.caption, fontWeight: '700' },
  all: { marginTop: space.l },
});
