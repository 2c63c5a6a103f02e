/*
 * Turns a chat into plain text, after checking that this person may take it out. `exportChatText`
 * passes the lock, then the protection, and only then loads messages and hidden ids; the first
 * obstacle comes back as `error` instead of a throw. `toExportText` does the formatting without
 * any requests and takes the time as a parameter, so the same input gives the same selection of
 * messages.
 */
import { lookUp } from '@/lib/text/lookUp';
import { formatCalendarDate, formatClock } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { getProtection } from '@/queries/chat/conversations';
import { type ExportedMessage, getAllMessagesForExport, readHiddenMessageIds } from '@/queries/chat/messages';
import { isChatClosed, knowChatLocks } from '@/services/chat/chatExtras';

const CLOSED = 'This chat is locked. Open it with its PIN first.';
const FAILED = 'Export failed';
const PROTECTED = 'This chat is protected, so it can’t be exported.';

/** A whole chat as plain text, or the reason why there is none. */
export async function exportChatText(
  conversationId: string,
  chatName: string,
  me: string,
): Promise<{ text: string; error?: undefined } | { error: string; text?: undefined }> {
  // Has to come before `isChatClosed`, which answers at once from what is known of the locks.
  if (!(await knowChatLocks())) return { error: FAILED };
  if (isChatClosed(conversationId)) return { error: CLOSED };
  const chat = await getProtection(conversationId, me);
  if (!chat.data) return { error: chat.error?.message || FAILED };
  const { type, role, isProtected } = chat.data;
  if (isProtected && (type === 'dm' || role !== 'admin')) return { error: PROTECTED };

  const [messages, hidden] = await Promise.all([
    getAllMessagesForExport(conversationId),
    readHiddenMessageIds(me, conversationId),
  ]);
  // Without the hidden ids the text would include messages that the person hid, so either failure
  // ends the export.
  const error = messages.error ?? hidden.error;
  if (error) return { error: error.message || FAILED };
  // The clock is read after both requests, so what expired while they ran is left out.
  return { text: toExportText(chatName, messages.data, new Set(hidden.data), Date.now()) };
}

/** One line a message; hidden and expired ones are left out. */
export function toExportText(
  chatName: string,
  messages: ExportedMessage[],
  hidden: ReadonlySet<string>,
  now: number,
): string {
  // A message whose expiry equals `now` counts as expired.
  const shown = messages.filter(
    (message) => !hidden.has(message.id) && (!message.expires_at || Date.parse(message.expires_at) > now),
  );
  return [`Vantiro chat export — ${chatName}`, '='.repeat(40), '', ...shown.map(toLine)].join('\n');
}

function toLine(message: ExportedMessage): string {
  const sentAt = new Date(message.created_at);
  const sender = personName(message.users, 'Unknown');
  return `[${formatCalendarDate(sentAt)} ${formatClock(sentAt)}] ${sender}: ${bodyOf(message)}`;
}

const PLACEHOLDERS: Record<string, string> = { audio: '[Voice message]', video: '[Video]' };

function bodyOf(message: ExportedMessage): string {
  const { media_type: type, media_url: url, media_name: name } = message;
  // Comes first, so that neither the kind of media nor its caption gets into the text.
  if (message.view_once) return '[View-once media]';
  // Their content is data, not words.
  if (type === 'location') return '[Location]';
  if (type === 'contact') return '[Contact]';
  // A type without a placeholder counts as a photo if there is a URL, and as plain text otherwise.
  const media =
    type === 'file'
      ? `[File: ${name ?? 'attachment'}]`
      : (lookUp(PLACEHOLDERS, type) ?? (url ? '[Photo]' : null));
  if (!media) return message.content ?? '';
  // For example, an image with the content ' a cat ' gives '[Photo] a cat'; a caption of only
  // spaces leaves the bare placeholder.
  const caption = url ? message.content?.trim() : '';
  return caption ? `${media} ${caption}` : media;
}
