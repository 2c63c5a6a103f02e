import ICAL from 'ical.js';

export interface BusyWindow {
  starts_at: string;
  ends_at: string;
}

const TWO_WEEKS_MS = 14 * 86_400_000;
const MOST_WINDOWS = 1000;

/**
 * The times of the next two weeks that a calendar calls busy; null for a text that is none. `zone` is the owner's, for
 * times that name none. A rule of repetition can be written so that this never ends: see readAside.
 */
export function busyWindows(text: string, zone: string, now = Date.now()): BusyWindow[] | null {
  try {
    return read(text, zone, now);
  } catch {
    // The parser's own words would tell the person nothing.
    return null;
  }
}

function read(text: string, zone: string, now: number): BusyWindow[] | null {
  const calendar = new ICAL.Component(ICAL.parse(text.trim()));
  if (calendar.name !== 'vcalendar') return null;
  const entries = calendar.getAllSubcomponents('vevent').filter((entry) => entry.hasProperty('dtstart'));
  // A single date of a series that was moved or called off is an entry of its own.
  const replaced = new Set(
    entries
      .filter((entry) => entry.hasProperty('recurrence-id'))
      .map((entry) => new ICAL.Event(entry, { exceptions: [] }))
      .map((event) => `${event.uid} ${momentOf(event.recurrenceId, zoneOf(event, zone))}`),
  );

  const windows: BusyWindow[] = [];
  for (const entry of entries.filter(takesTime)) {
    const event = new ICAL.Event(entry, { exceptions: [] });
    const length = event.duration.toSeconds() * 1000;
    if (length <= 0) continue;
    for (const start of startsOf(event, zoneOf(event, zone), now - length, now + TWO_WEEKS_MS)) {
      if (!event.isRecurrenceException() && replaced.has(`${event.uid} ${start}`)) continue;
      windows.push({
        // An entry may claim years that the database doesn't know.
        starts_at: new Date(Math.max(start, now - TWO_WEEKS_MS)).toISOString(),
        ends_at: new Date(Math.min(start + length, now + 2 * TWO_WEEKS_MS)).toISOString(),
      });
    }
  }
  return windows.sort((a, b) => a.starts_at.localeCompare(b.starts_at)).slice(0, MOST_WINDOWS);
}

/** Birthdays and holidays fill whole days without being meetings. */
const takesTime = (entry: ICAL.Component) =>
  entry.getFirstPropertyValue('transp') !== 'TRANSPARENT' &&
  entry.getFirstPropertyValue('status') !== 'CANCELLED' &&
  !(entry.getFirstPropertyValue('dtstart') as ICAL.Time).isDate;

/** A wall clock is less than this away from the world's. */
const DAY_MS = 86_400_000;

function startsOf(event: ICAL.Event, zone: string, from: number, to: number): number[] {
  const starts: number[] = [];
  if (!event.isRecurring())
    return [momentOf(event.startDate, zone)].filter((start) => start > from && start < to);
  const dates = event.iterator();
  for (let date = dates.next(); date && wallClock(date) < to + DAY_MS; date = dates.next()) {
    if (wallClock(date) < from - DAY_MS) continue;
    const start = momentOf(date, zone);
    if (start > from && start < to && starts.push(start) === MOST_WINDOWS) break;
  }
  return starts;
}

const wallClock = (time: ICAL.Time) =>
  Date.UTC(time.year, time.month - 1, time.day, time.hour, time.minute, time.second);

function zoneOf(event: ICAL.Event, own: string): string {
  const named = event.component.getFirstProperty('dtstart')?.getFirstParameter('tzid');
  try {
    return new Intl.DateTimeFormat('en', { timeZone: named || own }).resolvedOptions().timeZone;
  } catch {
    // A name that only its calendar knows.
    return own;
  }
}

/** Calendars describe the zones they use; for those that don't, the zone's name has to do. */
function momentOf(time: ICAL.Time, zone: string): number {
  if (time.zone !== ICAL.Timezone.localTimezone) return time.toUnixTime() * 1000;
  const wall = wallClock(time);
  const ahead = (moment: number) =>
    Date.parse(`${new Date(moment).toLocaleString('sv', { timeZone: zone }).replace(' ', 'T')}Z`) - moment;
  return wall - ahead(wall - ahead(wall));
}
