/*
 * Small text helpers for the bot screens: cleaning and suggesting usernames, naming chats and
 * writing an example command.
 */
import type { BotChatRow } from '@/queries/assistant/bots';

/** What is left of typed text in a username or a command. */
export const plainWord = (typed: string) => typed.toLowerCase().replace(/[^a-z0-9_]/g, '');

/**
 * Runs of other characters become one underscore, so removing a single one at each end is enough.
 * The cut to 24 leaves room for "_bot": 28 at most, within the form's 30. "Robot!" already ends in
 * "bot" and stays "robot"; a name of signs only gives '' and not a bare "_bot".
 */
export function suggestUsername(name: string): string {
  const stem = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')
    .slice(0, 24);
  return !stem || stem.endsWith('bot') ? stem : `${stem}_bot`;
}

/**
 * The private chat gets a fixed label whatever its name. For the others a null or empty name falls
 * back to the kind of chat.
 */
export function chatLabel({ type, name }: Pick<BotChatRow, 'type' | 'name'>): string {
  if (type === 'dm') return 'Your private test chat';
  return name || (type === 'channel' ? 'Channel' : 'Group');
}

/**
 * The double quotes keep a shell from ending the command at an & in the link; the single quotes
 * keep the JSON's own quotes intact.
 */
export const curlExample = (link: string) =>
  `curl -X POST "${link}" -H "Content-Type: application/json" -d '{"text":"Hello from my app"}'`;
