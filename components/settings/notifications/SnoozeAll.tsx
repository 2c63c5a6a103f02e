import { useEffect, useState } from 'react';
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { useMyUserId } from '@/lib/user/session';
import { endSnooze, isSnoozed, snoozeResource } from '@/queries/interactive/reminders';

const HOUR = 3_600_000;
const WINDOWS = [1, 4, 12, 24, 72].map((value) => ({ value, label: value === 72 ? '3 days' : `${value}h` }));

/** Silence from everybody for some hours; takes effect at once. */
export function SnoozeAll() {
  const me = useMyUserId();
  const [snoozed, setSnoozed] = useState(false);

  useEffect(() => {
    let isHere = true;
    if (me) isSnoozed(me, 'all').then((now) => isHere && setSnoozed(now));
    return () => {
      isHere = false;
    };
  }, [me]);

  const snooze = async (hours: number) => {
    if (!me) return;
    const end = new Date(Date.now() + hours * HOUR);
    const { error } = await snoozeResource(me, 'all', null, end);
    if (error) {
      showAlert('Could not snooze', error.message);
      return;
    }
    setSnoozed(true);
    showAlert('Snoozed', `Notifications muted until ${end.toLocaleString()}.`);
  };
  const wake = async () => {
    if (!me) return;
    const { error } = await endSnooze(me);
    if (error) showAlert('Could not end the snooze', error.message);
    else setSnoozed(false);
  };

  if (!snoozed) {
    return (
      <ChipSetting
        title="QUICK SNOOZE"
        footer="Mute every chat for a fixed window. Per-chat mutes still apply."
        chips={WINDOWS}
        isChosen={() => false}
        onPress={snooze}
      />
    );
  }
  return (
    <Section title="QUICK SNOOZE">
      <Row icon="moon" title="All notifications snoozed" />
      <Row title="End snooze" onPress={wake} />
    </Section>
  );
}
