import { unwrap } from '@/lib/backend/result';
import { dayKey } from '@/lib/time/days';
import { formatDateAndClock } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { shareTextFile } from '@/platform/share';
import { listLockedChatIds } from '@/queries/chat/chatPins';
import { readHiddenMessageIds } from '@/queries/chat/messages';
import { listExcludedChats } from '@/queries/settings/backups';
import {
  type ChatBrief,
  getMyProfileRow,
  getMyRows,
  type KeptMessage,
  listChatMessages,
  listMyChatsBrief,
  listMyFiles,
} from '@/queries/settings/myData';
import { getAllDrafts } from '@/services/chat/drafts';

const MOST_LINES_A_CHAT = 20_000;

/** A file must not be the way around a PIN: chats behind one are never in it. */
async function chatsToKeep(me: string, leftOut: string[]) {
  const [chats, locked] = await Promise.all([listMyChatsBrief(me), listLockedChatIds(me)]);
  if (!locked) throw new Error('Could not read your chats');
  return chats.filter(({ id }) => !locked.includes(id) && !leftOut.includes(id));
}

/** What the chat shows me. Of a protected one I may keep only my own words, unless I run it. */
async function messagesToKeep(me: string, chat: ChatBrief, most?: number): Promise<KeptMessage[]> {
  const isProtected = chat.restrict_saving && (chat.type === 'dm' || chat.role !== 'admin');
  const [messages, hiddenIds] = await Promise.all([
    listChatMessages(chat.id, { from: isProtected ? me : undefined, most }),
    unwrap(readHiddenMessageIds(me, chat.id)),
  ]);
  const hidden = new Set(hiddenIds);
  return messages.filter(
    ({ id, expires_at }) => !hidden.has(id) && !(expires_at && Date.parse(expires_at) < Date.now()),
  );
}

/** The profile, the chats and the drafts, as a backup holds them. */
export async function buildUserDataExport(me: string, leftOut: string[] = []) {
  const [profile, chats, drafts] = await Promise.all([
    getMyProfileRow(),
    chatsToKeep(me, leftOut),
    getAllDrafts(),
  ]);
  const conversations = [];
  for (const chat of chats) {
    const { id, type, name, joined_at, role } = chat;
    const messages = (await messagesToKeep(me, chat)).map(
      ({ users, is_system, expires_at, ...kept }) => kept,
    );
    conversations.push({ id, type, name, joined_at, role, messages });
  }
  const keptDrafts = [...drafts].filter(([id]) => chats.some((chat) => chat.id === id));
  return {
    exportedAt: new Date().toISOString(),
    profile,
    conversations,
    drafts: Object.fromEntries(keptDrafts),
  };
}

async function handOver(text: string, name: string, mimeType: string, title: string): Promise<void> {
  if (!(await shareTextFile(text, { name, mimeType, title })))
    throw new Error('Sharing is not available on this device');
}

/** Everything: the same as a backup, also the chats left out of those, my rows of every other area and my files. */
export async function downloadMyData(me: string): Promise<void> {
  const [document, records, files] = await Promise.all([buildUserDataExport(me), getMyRows(), listMyFiles()]);
  const text = JSON.stringify({ ...document, records, files }, null, 2);
  await handOver(text, `vantiro-data-${dayKey(new Date())}.json`, 'application/json', 'Vantiro data export');
}

/** A message as the text export prints it; empty for one that gets no line. */
function describe({ content, media_type, media_name }: KeptMessage): string {
  const text = content?.trim() ?? '';
  switch (media_type) {
    case 'image':
      return `[photo] ${text}`.trim();
    case 'video':
      return `[video] ${text}`.trim();
    case 'audio':
      return '[voice note]';
    case 'file':
      return media_name ? `[file: ${media_name}]` : '[file]';
    case 'call':
      return `[call] ${text}`;
    case 'location':
    case 'contact':
      return `[${media_type}]`;
    default:
      return text;
  }
}

function lineOf(message: KeptMessage): string[] {
  const text = describe(message);
  const sender = message.is_system ? '' : `${personName(message.users)}: `;
  return text ? [`[${formatDateAndClock(message.created_at)}] ${sender}${text}`] : [];
}

async function buildChatsText(me: string): Promise<string> {
  const parts = ['Vantiro chat export', `Made ${formatDateAndClock(new Date())}`, ''];
  for (const chat of await chatsToKeep(me, await listExcludedChats(me))) {
    const lines = (await messagesToKeep(me, chat, MOST_LINES_A_CHAT)).flatMap(lineOf);
    if (lines.length) parts.push(`==== ${chat.name} ====`, lines.join('\n'), '');
  }
  return parts.join('\n');
}

export const exportChatsAsText = async (me: string): Promise<void> =>
  handOver(await buildChatsText(me), `zelko-chats-${dayKey(new Date())}.txt`, 'text/plain', 'Vantiro chats');
