import { useEffect, useState } from 'react';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { useMyUserId } from '@/lib/user/session';
import { getNotifPrefs, type NotifPrefs, updateNotifPrefs } from '@/queries/inbox/notifications';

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
  const me = useMyUserId();
  const [prefs, setPrefs] = useState<NotifPrefs | null>(null);

  useEffect(() => {
    let isHere = true;
    if (me) getNotifPrefs(me).then((stored) => isHere && setPrefs(stored));
    return () => {
      isHere = false;
    };
  }, [me]);

  const change = async (kind: keyof NotifPrefs, on: boolean) => {
    if (!me || !prefs) return;
    setPrefs({ ...prefs, [kind]: on });
    const { error } = await updateNotifPrefs(me, { [kind]: on });
    if (!error) return;
    setPrefs((now) => now && { ...now, [kind]: !on });
    showAlert('Could not save', error.message);
  };

  return (
    <Section title="WHAT WE CAN SEND YOU">
      {KINDS.map(([kind, label, description]) => (
        <Row
          key={kind}
          title={label}
          subtitle={description}
          on={prefs?.[kind] ?? true}
          disabled={!prefs}
          onChange={(on) => change(kind, on)}
        />
      ))}
    </Section>
  );
}
