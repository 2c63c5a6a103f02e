/*
 * Offers what can be done with a date found in a message: set a reminder or hand it over as a
 * calendar file. offerDateActions decides which buttons apply and shows them in an alert; a tap
 * then runs remind or addToCalendar with the same WrittenDate. Both take their title from snippet,
 * and the reminder's confirmation words its time with describeWhen, just as the alert does.
 */
import { buildIcs } from '@/components/message/text/buildIcs';
import { newIds } from '@/components/ui/load/useNewId';
import { toast } from '@/components/ui/Toast';
import { friendlyError } from '@/lib/backend/friendlyError';
import { lineStart } from '@/lib/chat/messageLine';
import { type AlertButton, showAlert } from '@/lib/feedback/alerts';
import { success } from '@/lib/feedback/haptics';
import { formatCalendarDate, formatClock } from '@/lib/time/time';
import { getCurrentUser } from '@/lib/user/session';
import { shareTextFile } from '@/platform/share';
import { createReminder } from '@/queries/interactive/reminders';

type WrittenDate = {
  at: number;
  allDay: boolean;
  /** The whole message text. */
  text: string;
  messageId?: string;
  noExport?: boolean;
};

const TITLE_LENGTH = 80;

/**
 * Gives local midnight, so days can be compared by their time value. With 0 days it is the start
 * of the same day.
 */
const dayAfter = (date: Date, days = 1) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);

/** "Today at 17:00", "Tomorrow", "3 Jan 2027". */
function describeWhen(date: Date, allDay: boolean): string {
  const now = new Date();
  const day = dayAfter(date, 0).getTime();
  const words =
    day === dayAfter(now, 0).getTime()
      ? 'Today'
      : day === dayAfter(now).getTime()
        ? 'Tomorrow'
        : formatCalendarDate(date, date.getFullYear() !== now.getFullYear());
  return allDay ? words : `${words} at ${formatClock(date)}`;
}

/** A message text as a title of one line. */
export function snippet(text: string): string {
  // Line breaks and runs of blanks become one blank before the length is measured. Text of nothing
  // but blanks ends up as "Event".
  const line = text.replace(/\s+/g, ' ').trim();
  if (line.length <= TITLE_LENGTH) return line || 'Event';
  // One place is kept for the ellipsis.
  return `${lineStart(line, TITLE_LENGTH - 1)}…`;
}

const withId = newIds();

async function remind({ at, allDay, text, messageId }: WrittenDate) {
  const { data } = await getCurrentUser();
  if (!data.user) return;
  let due = new Date(at);
  // An all-day date has no hour, so the reminder comes at 9:00 local time. If that has gone by, as
  // for today's date tapped at 14:00, it comes a minute from now.
  if (allDay) {
    due.setHours(9, 0, 0, 0);
    if (due.getTime() <= Date.now()) due = new Date(Date.now() + 60_000);
  }
  const me = data.user.id;
  const reminder = {
    title: snippet(text),
    due_at: due,
    target_kind: messageId ? ('message' as const) : null,
    target_id: messageId,
  };
  const { error } = await withId(reminder, (id) => createReminder(me, reminder, id));
  if (error) return showAlert('Could not set the reminder', friendlyError(error.message));
  success();
  // Names the moment really chosen, with its clock time even for an all-day date.
  toast(`Reminder set for ${describeWhen(due, false)}`, 'success');
}

async function shareIcs(text: string, fileName = 'event.ics'): Promise<boolean> {
  // A run of other characters becomes one hyphen: "my event.ics" turns into "my-event.ics".
  const name = fileName.replace(/[^A-Za-z0-9._-]+/g, '-');
  return shareTextFile(text, {
    name,
    mimeType: 'text/calendar',
    uti: 'com.apple.ical.ics',
    title: 'Add to calendar',
  });
}

async function addToCalendar({ at, allDay, text }: WrittenDate) {
  // The title may be shortened, so the whole message goes along as the description.
  const event = buildIcs({ title: snippet(text), start: new Date(at), allDay, description: text });
  const shared = await shareIcs(event, `zelko-event-${at}.ics`);
  if (!shared) showAlert('Could not add to calendar', 'Saving the event file failed.');
}

/** What a tap on a date in a message offers. */
export function offerDateActions(written: WrittenDate): void {
  const date = new Date(written.at);
  // An all-day date is ahead until its day is over. Today's date began at midnight, yet it can
  // still be given a reminder.
  const end = written.allDay ? dayAfter(date).getTime() : written.at;
  const isAhead = end > Date.now();
  const buttons: AlertButton[] = [];
  if (isAhead) buttons.push({ text: 'Remind me', onPress: () => remind(written) });
  if (!written.noExport) buttons.push({ text: 'Add to calendar', onPress: () => addToCalendar(written) });
  // With nothing to choose, for a past date that may not be exported, the alert has a plain "OK"
  // instead of "Cancel".
  buttons.push(buttons.length ? { text: 'Cancel', style: 'cancel' } : { text: 'OK' });
  showAlert(describeWhen(date, written.allDay), isAhead ? undefined : 'This time has passed.', buttons);
}
