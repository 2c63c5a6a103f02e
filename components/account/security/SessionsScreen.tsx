/*
 * Shows where the account is signed in and lets the user end other sessions or set an idle limit.
 * readDevices gathers the sessions, the limit and this device's id into one Devices value, which a
 * single load holds. Signing out and changing the limit both go through write and reload that
 * value, because either can change the device list. The current device is shown apart and has no
 * sign-out action here.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Pill } from '@/components/ui/display/Pill';
import { EmptyState } from '@/components/ui/EmptyState';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { unwrap } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import type { IconName } from '@/lib/look/icons';
import { space, theme } from '@/lib/look/theme';
import { lookUp } from '@/lib/text/lookUp';
import { formatInboxTime } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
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

/**
 * All that the screen shows, loaded as one piece so that its sections can't disagree.
 */
interface Devices {
  /**
   * Undefined when none of the listed sessions carries this device's id.
   */
  current: DeviceSessionRow | undefined;
  others: DeviceSessionRow[];
  /** After how many idle days a device is signed out. */
  ttl: number | null;
}

const ICONS: Record<string, IconName> = {
  ios: 'phone-portrait-outline',
  android: 'phone-portrait-outline',
  web: 'desktop-outline',
};
/**
 * Platforms outside the table get a generic chip icon.
 */
const iconOf = ({ platform }: DeviceSessionRow) => lookUp(ICONS, platform) ?? 'hardware-chip-outline';

/**
 * Adds the version only when there is one: "Active now" with 2.0 gives "Active now · v2.0", and
 * without it just "Active now".
 */
const describe = (active: string, { app_version: version }: DeviceSessionRow) =>
  version ? `${active} · v${version}` : active;

/**
 * Prefers the wording of the matching choice. A stored number that isn't among the choices, say
 * 45, would show as "45 days".
 */
const ttlLabel = (days: number | null) =>
  SESSION_TTL_CHOICES.find((choice) => choice.days === days)?.label ?? `${days} days`;

/**
 * The three reads don't depend on each other, so they run together. If one rejects, the whole load
 * fails and no half-filled screen appears.
 */
async function readDevices(me: string): Promise<Devices> {
  const [rows, ttl, thisDevice] = await Promise.all([
    unwrap(listMySessions(me)),
    getSessionTtl(me),
    getThisDeviceId(),
  ]);
  // Both halves use the same id comparison, so this device never turns up among the others.
  // Without a match, current is undefined and every session counts as another device.
  return {
    current: rows.find((row) => row.device_id === thisDevice),
    others: rows.filter((row) => row.device_id !== thisDevice),
    ttl,
  };
}

/** Where the account is signed in, with a way to end it there. */
export function SessionsScreen() {
  const me = useMyUserId()!;
  const devices = useLoad(['devices'], () => readDevices(me));
  // Read outside Loaded because chooseTtl needs it to mark the current choice. It is null until
  // the load has finished.
  const ttl = devices.data?.ttl ?? null;
  const { write, busy } = useWrite();

  // Ends one session after a confirmation that names the device, or says "that device" when it has
  // no label.
  async function handleSignOut(row: DeviceSessionRow) {
    const isSure = await confirmDestructive(
      `Sign out ${row.device_label || 'that device'}?`,
      'That device loses access to your account and signs out the next time it opens Vantiro.',
      'Sign out',
    );
    if (!isSure) return;
    // revokeSession resolves to the error itself, so it is wrapped in an object with an error
    // field for write.
    await write('Could not sign it out', async () => ({ error: await revokeSession(row.id) }), {
      reload: devices,
    });
  }

  // Ends all sessions but this one, with one question for the lot.
  async function handleSignOutAllOthers() {
    const isSure = await confirmDestructive(
      'Sign out other devices?',
      "Every other device loses access to your account. You'll stay signed in here.",
      'Sign out others',
    );
    if (!isSure) return;
    // This device's id is fetched at the moment of signing out and passed on as the session to
    // keep.
    const signOut = async () => ({ error: await revokeOtherSessions(await getThisDeviceId()) });
    await write('Could not sign them all out', signOut, { reload: devices });
  }

  // Saves the idle limit and then tells how many devices it signed out.
  async function takeTtl(days: number | null) {
    // atOnce puts the new limit on screen before the save has finished, touching only ttl and
    // keeping the device lists. The reload is still needed, since a shorter limit may have ended
    // sessions.
    const done = await write('Could not save', () => setSessionTtl(days), {
      atOnce: () => devices.change((now) => ({ ...now, ttl: days })),
      reload: devices,
    });
    // A failed write leaves count undefined, and a save that signed nobody out gives 0; both end
    // here without a message. A count of 1 gets the singular sentence, 3 the plural one.
    const count = done?.value.signedOut;
    if (!count) return;
    showAlert(
      'Done',
      count === 1 ? '1 inactive device was signed out.' : `${count} inactive devices were signed out.`,
    );
  }
  // Uses an alert as a menu, one button per choice, with a tick before the limit in force.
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

  // The "No other devices" note also requires current, because its text says that this device is
  // signed in. While a write is running, the other rows and the "Sign out all" button are
  // disabled, so a second sign-out can't start from them.
  return (
    <Screen scroll>
      <Loaded load={devices} failure="Could not load your devices">
        {({ current, others }) => (
          <>
            {current && (
              <Section title="This device">
                <Row
                  icon={iconOf(current)}
                  title={current.device_label || 'Device'}
                  subtitle={describe('Active now', current)}
                  accessory={<Pill label="Current" tone="accent" />}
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
                  kind="danger"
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
      </Loaded>
    </Screen>
  );
}

/**
 * Sets the button that ends all other sessions apart from the single rows above it.
 */
const styles = StyleSheet.create({
  all: { marginTop: space.l },
});
