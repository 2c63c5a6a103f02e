/*
 * A sheet for planning a live chat with a topic, day and time. Day and clock are kept apart for
 * their two fields and combined into `startsAt` on each render, which both enables the button and
 * goes into the request. After a successful write the sheet closes and the chat's live chat data
 * is reloaded.
 */
import { useState } from 'react';
import { DateField, TimeField } from '@/components/ui/dates/DateField';
import { SheetBody } from '@/components/ui/FormSheet';
import { reloadAll } from '@/components/ui/load/loads';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { clockOf, combineDayAndClock, type DayKey, dayKey } from '@/lib/time/days';
import { scheduleVoiceChat } from '@/queries/rooms/liveChats';
import { liveChatKey } from './useLiveRoom';

type Props = { conversationId: string; onClose: () => void };

export function ScheduleVoiceChatModal({ visible, ...props }: Props & { visible: boolean }) {
  return (
    <Sheet visible={visible} onClose={props.onClose}>
      <Plan {...props} />
    </Sheet>
  );
}

/**
 * Hour 24 rolls over into the next day: 14:20 gives 15:00, and 23:40 gives 00:00 tomorrow. At
 * exactly 14:00 it is 15:00.
 */
function nextFullHour(): Date {
  const date = new Date();
  date.setHours(date.getHours() + 1, 0, 0, 0);
  return date;
}

function Plan({ conversationId, onClose }: Props) {
  const [title, setTitle] = useState('');
  // Taken from the next full hour and not from now, so that late in the evening the day moves on
  // together with the clock.
  const [day, setDay] = useState<DayKey | null>(() => dayKey(nextFullHour()));
  const [clock, setClock] = useState(() => clockOf(nextFullHour().toISOString()));
  const { write, busy } = useWrite();
  const withId = useNewId();
  const startsAt = combineDayAndClock(day, clock);
  const save = async () => {
    // The time may have passed while the sheet was open, so it is compared again when saving and
    // not only when chosen.
    if (!startsAt || Date.parse(startsAt) <= Date.now()) return showAlert('Choose a time in the future');
    const plan = () =>
      withId([title, startsAt], (id) =>
        scheduleVoiceChat(conversationId, title.trim(), new Date(startsAt), id),
      );
    if (!(await write('Could not schedule it', plan))) return;
    onClose();
    // Comes after closing, so the sheet doesn't wait for it. The shared key prefix also covers the
    // banner that shows the next plan.
    await reloadAll(liveChatKey(conversationId));
  };
  return (
    <SheetBody
      title="Schedule live chat"
      onClose={onClose}
      onSave={save}
      saveLabel="Schedule"
      canSave={!!startsAt}
      busy={busy}
    >
      <TextField
        label="Topic"
        placeholder="Live chat"
        maxLength={120}
        value={title}
        onChangeText={setTitle}
      />
      <DateField label="Day" value={day} minDate={dayKey()} onChange={setDay} />
      <TimeField label="Time" value={clock} onChangeText={setClock} />
    </SheetBody>
  );
}
