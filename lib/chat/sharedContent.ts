/** Contacts and places travel as messages whose content is a small JSON record. */

export type SharedContact = {
  name: string;
  phone?: string | null;
  username?: string;
  user_id?: string;
  avatar_url?: string | null;
};

export type SharedLocation = {
  lat: number;
  lng: number;
  label?: string;
  /** The live share that this place follows, and when it was set to end. */
  live?: string;
  until?: string;
};

type Fields = Record<string, unknown>;

function readRecord(content: string | null | undefined): Fields | null {
  try {
    const value: unknown = JSON.parse(content || 'null');
    return value && typeof value === 'object' ? (value as Fields) : null;
  } catch {
    return null;
  }
}

/** Whoever sent the record may have put anything into it: what isn't a text counts as absent. */
function texts<Key extends string>(record: Fields, keys: readonly Key[]): Partial<Record<Key, string>> {
  const found: Partial<Record<Key, string>> = {};
  for (const key of keys) if (typeof record[key] === 'string') found[key] = record[key];
  return found;
}

export const encodeSharedContact = (contact: SharedContact): string => JSON.stringify(contact);
export const encodeSharedLocation = (location: SharedLocation): string => JSON.stringify(location);

export function decodeSharedContact(content: string | null | undefined): SharedContact | null {
  const record = readRecord(content);
  if (typeof record?.name !== 'string') return null;
  return { name: record.name, ...texts(record, ['phone', 'username', 'user_id', 'avatar_url']) };
}

export function decodeSharedLocation(content: string | null | undefined): SharedLocation | null {
  const record = readRecord(content);
  if (typeof record?.lat !== 'number' || typeof record.lng !== 'number') return null;
  const { until, ...more } = texts(record, ['label', 'live', 'until']);
  const isTime = !!until && !Number.isNaN(Date.parse(until));
  return { lat: record.lat, lng: record.lng, ...more, ...(isTime && { until }) };
}

/** "just now", "5 min ago", "2 h ago". */
export function ago(time: string | null | undefined, now = Date.now()): string {
  if (!time) return '';
  const seconds = Math.max(0, Math.round((now - Date.parse(time)) / 1000));
  const minutes = Math.round(seconds / 60);
  if (seconds < 60) return 'just now';
  return minutes < 60 ? `${minutes} min ago` : `${Math.round(minutes / 60)} h ago`;
}
