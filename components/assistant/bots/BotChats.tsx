/*
 * Shows the chats a bot is in and lets its owner add it to more or take it out. BotChats draws the
 * current list and holds the open state of the picker, while Candidates loads the possible chats
 * and hands the tapped one back. The chats come from the parent, so both writes pass on its reload
 * and nothing is added or removed locally.
 */
import { useState } from 'react';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import {
  addBotToChat,
  type BotChatCandidate,
  type BotChatRow,
  type BotRow,
  listChatsForBots,
  removeBotFromChat,
} from '@/queries/assistant/bots';
import { Explanation } from './Explanation';
import { chatLabel } from './words';

/**
 * Shared by the section and its picker: both need the bot, and the picker needs the chats to leave
 * out those already joined.
 */
interface Props {
  bot: BotRow;
  chats: BotChatRow[];
}

/**
 * Asks only for a type field, so it serves joined chats and candidates alike. Types other than dm
 * and channel get the group icon.
 */
function iconOf({ type }: { type: string }) {
  if (type === 'dm') return 'person-outline';
  return type === 'channel' ? 'megaphone-outline' : 'people-outline';
}

/**
 * Takes just the reload part of the parent's load, enough to refresh the chats after a change.
 */
export function BotChats({ bot, chats, reload }: Props & { reload: Pick<Load<unknown>, 'reload'> }) {
  const { write } = useWrite();
  const [isPicking, setPicking] = useState(false);
  const close = () => setPicking(false);

  // A bot that is off can't be added, so the tap explains this instead of opening the picker.
  const pick = () =>
    bot.active ? setPicking(true) : showAlert('The bot is off', 'Turn it on first to add it to chats.');

  // Closes the picker before writing, so the outcome appears over the chat list and the same
  // candidate can't be tapped twice.
  async function add({ id, name }: BotChatCandidate) {
    close();
    // The key is the chat's id, the same value that remove uses as conversation_id, so both kinds
    // of write name a chat alike. The toast follows only a successful write.
    if (await write('Could not add the bot', () => addBotToChat(bot.id, id), { key: id, reload }))
      toast(`${bot.name} joined ${name || 'the chat'}`, 'success');
  }

  // Asks first, naming the bot and the chat it would leave.
  async function remove(chat: BotChatRow) {
    const key = chat.conversation_id;
    if (await confirmDestructive(`Remove ${bot.name}?`, `It leaves ${chatLabel(chat)}.`, 'Remove'))
      await write('Could not remove', () => removeBotFromChat(bot.id, key), { key, reload });
  }

  // Direct chats get no remove button, so a bot can be taken out only of groups and channels here.
  return (
    <>
      <Section title="Chats">
        {!chats.length && (
          <Explanation text="Not in any chats yet. Add it to a group you’re in, or a channel you run." />
        )}
        {chats.map((chat) => (
          <Row
            key={chat.conversation_id}
            icon={iconOf(chat)}
            title={chatLabel(chat)}
            oneLine
            actions={
              chat.type !== 'dm' && (
                <IconButton
                  icon="close-circle-outline"
                  label="Remove from chat"
                  onPress={() => remove(chat)}
                />
              )
            }
          />
        ))}
        <Row icon="add-circle-outline" title="Add to a group or channel" accessory={null} onPress={pick} />
      </Section>
      <Sheet visible={isPicking} onClose={close}>
        <Candidates bot={bot} chats={chats} onPick={add} onClose={close} />
      </Sheet>
    </>
  );
}

/**
 * The picker's content. onPick may return anything, which lets the async add be passed without its
 * promise being used.
 */
function Candidates(props: Props & { onPick: (chat: BotChatCandidate) => unknown; onClose: () => void }) {
  const { bot, chats, onPick, onClose } = props;
  // The list depends on the bot's owner, not on who is viewing, so the owner's id is part of the
  // load's key.
  const load = useLoad(['chats-for-bots', bot.owner_id], () => listChatsForBots(bot.owner_id));
  return (
    <SheetBody title={`Add ${bot.name} to…`} onClose={onClose} padded={false}>
      <Loaded load={load} failure="Could not load your chats">
        {(candidates) => {
          // With candidates A, B and C and a bot already in B, A and C remain. The explanation
          // below covers both an empty answer and one where every chat is joined already.
          const others = candidates.filter(({ id }) => !chats.some((chat) => chat.conversation_id === id));
          if (!others.length) {
            return (
              <Explanation text="No other groups to add it to. Bots can join groups you’re in and channels you run." />
            );
          }
          // A tap passes the whole candidate, since add needs its name for the toast as well as
          // its id.
          return others.map((chat) => (
            <Row
              key={chat.id}
              icon={iconOf(chat)}
              title={chatLabel(chat)}
              oneLine
              onPress={() => onPick(chat)}
            />
          ));
        }}
      </Loaded>
    </SheetBody>
  );
}
