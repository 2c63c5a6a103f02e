/*
 * Offers a few fixed lengths of silence for all notifications, or a way to end the one that is
 * running. The loaded value picks between the two views; snoozing reloads it, while ending the
 * snooze sets it to false in place.
 */
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { formatDateAndClock } from '@/lib/time/time';
import { useMyUserId } from '@/lib/user/session';
import { endSnooze, isSnoozed, snoozeResource } from '@/queries/interactive/reminders';

const HOUR = 3_600_000;
/**
 * The values are hours: 4 is labelled "4h", and only 72 is written as days.
 */
const WINDOWS = [1, 4, 12, 24, 72].map((value) => ({ value, label: value === 72 ? '3 days' : `${value}h` }));

/** Silence from everybody for some hours; takes effect at once. */
export function SnoozeAll() {
  const me = useMyUserId() ?? '';
  const snoozed = useLoad(['snoozed'], () => isSnoozed(me, 'all'), { enabled: !!me });
  const { write } = useWrite();

  const snooze = async (hours: number) => {
    // For 4 hours, 4 * 3,600,000 adds 14,400,000 ms to the present time. The same end is stored
    // and then shown in the alert.
    const end = new Date(Date.now() + hours * HOUR);
    if (await write('Could not snooze', () => snoozeResource(me, 'all', null, end), { reload: snoozed }))
      showAlert('Snoozed', `Notifications muted until ${formatDateAndClock(end)}.`);
  };
  const wake = () =>
    write('Could not save', () => endSnooze(me), { atOnce: () => snoozed.change(() => false) });

  // While loading, or without an answer, data is undefined and the chips show as well.
  if (!snoozed.data) {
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
