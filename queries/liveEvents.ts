// What the backend tells beside new and changed rows. Deletions come only this way: see 0810_live_events.sql.

/** A person's own marks in a chat. */
export interface ReadMarks {
  chat: string;
  readAt: string | null;
  mentionAt: string | null;
}

interface Details {
  // To one person.
  joined: { chat: string; at: string };
  marks: ReadMarks;
  membership: unknown;
  // To a chat.
  read: { by: string; at: string | null };
  summary: unknown;
  live: unknown;
  // The keys of deleted rows, by table.
  messages: { id: string }[];
  reactions: { message_id: string; user_id: string; emoji: string }[];
  scheduled_voice_chats: { id: string }[];
  voice_room_participants: { user_id: string }[];
  whiteboard_strokes: { id: string }[];
  shopping_list_items: { id: string }[];
}

export type LiveEvent = {
  [Kind in keyof Details]: { id: string; audience: string; kind: Kind; detail: Details[Kind] };
}[keyof Details];

/** For `channel.on<LiveEvent>('postgres_changes', …)`: the events of persons, chats, rooms, boards or lists. */
export const eventsOf = (...audiences: string[]) =>
  ({
    event: 'INSERT',
    schema: 'public',
    table: 'live_events',
    filter: `audience=in.(${audiences})`,
  }) as const;
