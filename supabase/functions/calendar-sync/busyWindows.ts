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
  const own = new NamedZone(zone, 'UTC');
  knowZonesByName(calendar, zone);
  const entries = calendar.getAllSubcomponents('vevent').filter((entry) => entry.hasProperty('dtstart'));
  // A single date of a series that was moved or called off is an entry of its own.
  const replaced = new Set(
    eachEvent(entries, (event) =>
      event.isRecurrenceException() ? [`${event.uid} ${momentOf(event.recurrenceId, own)}`] : [],
    ),
  );
  const windows = eachEvent(entries, (event) => {
    const length = event.duration.toSeconds() * 1000;
    if (length <= 0 || !takesTime(event.component)) return [];
    return startsOf(event, own, now - length, now + TWO_WEEKS_MS)
      .filter((start) => event.isRecurrenceException() || !replaced.has(`${event.uid} ${start}`))
      .map((start) => ({
        // An entry may claim years that the database doesn't know.
        starts_at: new Date(Math.max(start, now - TWO_WEEKS_MS)).toISOString(),
        ends_at: new Date(Math.min(start + length, now + 2 * TWO_WEEKS_MS)).toISOString(),
      }));
  });
  return windows.sort((a, b) => a.starts_at.localeCompare(b.starts_at)).slice(0, MOST_WINDOWS);
}

const eachEvent = <Found>(entries: ICAL.Component[], look: (event: ICAL.Event) => Found[]) =>
  entries.flatMap((entry) => {
    try {
      return look(new ICAL.Event(entry, { exceptions: [] }));
    } catch {
      // A calendar of many years holds an odd entry somewhere; the others still count.
      return [];
    }
  });

/** Birthdays and holidays fill whole days without being meetings. */
const takesTime = (entry: ICAL.Component) =>
  entry.getFirstPropertyValue('transp') !== 'TRANSPARENT' &&
  entry.getFirstPropertyValue('status') !== 'CANCELLED' &&
  !(entry.getFirstPropertyValue('dtstart') as ICAL.Time).isDate;

/** A wall clock is less than this away from the world's. */
const DAY_MS = 86_400_000;

function startsOf(event: ICAL.Event, own: NamedZone, from: number, to: number): number[] {
  const isWithin = (start: number) => start > from && start < to;
  // Where the further dates are listed and follow no rule, the parser leaves the first one out.
  const first = event.component.hasProperty('rrule') ? [] : [momentOf(event.startDate, own)];
  const starts = new Set(first.filter(isWithin));
  if (!event.isRecurring()) return [...starts];
  const dates = event.iterator();
  for (let date = dates.next(); date && wallClock(date) < to + DAY_MS; date = dates.next()) {
    if (wallClock(date) < from - DAY_MS) continue;
    const start = momentOf(date, own);
    if (isWithin(start) && starts.add(start).size === MOST_WINDOWS) break;
  }
  return [...starts];
}

const wallClock = (time: ICAL.Time) =>
  Date.UTC(time.year, time.month - 1, time.day, time.hour, time.minute, time.second);

const momentOf = (time: ICAL.Time, own: NamedZone): number =>
  time.zone === ICAL.Timezone.localTimezone
    ? wallClock(time) - own.utcOffset(time) * 1000
    : time.toUnixTime() * 1000;

/** Calendars describe the zones they use; for those that don't, the zone's name has to do. */
function knowZonesByName(calendar: ICAL.Component, own: string) {
  const described = calendar.getTimeZoneByID.bind(calendar);
  const zones = new Map<string, ICAL.Timezone>();
  calendar.getTimeZoneByID = (name) => {
    const zone = zones.get(name) ?? described(name) ?? new NamedZone(name, own);
    zones.set(name, zone);
    return zone;
  };
}

class NamedZone extends ICAL.Timezone {
  private clock: Intl.DateTimeFormat;

  /** `otherwise` stands in for a name that only its calendar knows. */
  constructor(name: string, otherwise: string) {
    super({ tzid: name });
    this.clock = clockOf(name) ?? clockOf(otherwise) ?? clockOf('UTC')!;
  }

  /** In seconds, at a time of its own wall clock. */
  override utcOffset(time: ICAL.Time): number {
    const wall = wallClock(time);
    const ahead = (moment: number) => Date.parse(`${this.clock.format(moment).replace(' ', 'T')}Z`) - moment;
    return ahead(wall - ahead(wall)) / 1000;
  }
}

/** Writes a moment as "2030-03-26 09:00:00". Null for a zone that isn't known. */
function clockOf(timeZone: string): Intl.DateTimeFormat | null {
  try {
    return new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
  } catch {
    return null;
  }
}
