/*
 * Shows one switch for each kind of optional notification, once the stored choices have loaded. A
 * tap changes the loaded copy on screen and sends the same single field to the backend. Until
 * there is data, `Waiting` takes the place of the switches.
 */
import { Waiting } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { useMyUserId } from '@/lib/user/session';
import { getNotifPrefs, type NotifPrefs, updateNotifPrefs } from '@/queries/inbox/notifications';

/**
 * The first item is a field of `NotifPrefs`: it picks the value shown, the field written and the
 * React key.
 */
const KINDS: [kind: keyof NotifPrefs, label: string, description?: string][] = [
  ['nudges', 'Reminders & tips', 'Friendly nudges like “Did you do your shopping today?”'],
  ['live', 'Live notifications', 'When someone you follow starts a live room or stream'],
  [
    'activity',
    'Follows, likes & reactions',
    'When someone follows you, likes your profile or reacts to your message',
  ],
  ['marketing', 'Promotions & news'],
];

/** What the backend may send beside messages and calls; each switch takes effect at once. */
export function NotifyAbout() {
  const me = useMyUserId() ?? '';
  const wanted = useLoad(['notif-prefs'], () => getNotifPrefs(me), { enabled: !!me });
  const { write } = useWrite();
  const prefs = wanted.data;

  const change = (kind: keyof NotifPrefs, on: boolean) =>
    write('Could not save', () => updateNotifPrefs(me, { [kind]: on }), {
      key: kind,
      inTurn: true,
      // Builds on `now`, not on `prefs` from the last render, so two quick taps on different
      // switches don't undo each other.
      atOnce: () => wanted.change((now) => ({ ...now, [kind]: on })),
    });

  return (
    <Section title="WHAT WE CAN SEND YOU">
      {prefs ? (
        KINDS.map(([kind, label, description]) => (
          <Row
            key={kind}
            title={label}
            subtitle={description}
            on={prefs[kind]}
            onChange={(on) => change(kind, on)}
          />
        ))
      ) : (
        <Waiting load={wanted} failure="Could not load these choices" />
      )}
    </Section>
  );
}
