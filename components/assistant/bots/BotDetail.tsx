/*
 * Shows one bot and lets it be changed, tried out, connected to other apps or deleted. The bot,
 * its commands and its chats are read together and held as one loaded value, which is handed down
 * to the sections of the page. Changes to the bot's own fields go through a single save, whether
 * they come from the switch, the photo or the edit sheet, and appear in the loaded value before
 * the server has answered. Commands and chats get the load itself, while the webhook section keeps
 * a separate one.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Pressable } from 'react-native';
import { Card } from '@/components/ui/display/Card';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { IconButton } from '@/components/ui/IconButton';
import { reloadAll } from '@/components/ui/load/loads';
import { ToolHeader, ToolPage } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { orNull } from '@/lib/text/words';
import {
  type BotChanges,
  type BotRow,
  deleteBot,
  getBot,
  listBotChats,
  listBotCommands,
  updateBot,
} from '@/queries/assistant/bots';
import { getOrCreateDM } from '@/queries/chat/conversations';
import { BotChats } from './BotChats';
import { BotCommands } from './BotCommands';
import { BotPhoto, usePhotoUpload } from './BotPhoto';
import { BotWebhook } from './BotWebhook';

const MISSING = {
  icon: 'hardware-chip-outline',
  title: 'Bot not found',
  body: 'It may have been deleted.',
} as const;

/**
 * The bot is read first, so that a missing one gives null without asking for lists that belong to
 * nothing. The two lists don't depend on each other and are read side by side; if either fails,
 * the whole read fails.
 */
async function readBot(id: string) {
  const bot = await getBot(id);
  if (!bot) return null;
  const [commands, chats] = await Promise.all([listBotCommands(id), listBotChats(id)]);
  return { bot, commands, chats };
}

export function BotDetail({ id }: { id: string }) {
  const router = useRouter();
  // One value holds bot, commands and chats, so whoever changes a part has to carry the other
  // parts over.
  const load = useLoad(['bot', id], () => readBot(id));
  const { write } = useWrite();

  // Shared by the on/off switch, the photo and the form. The key is made of the changed fields'
  // names: the form gives "name,description", the switch "active", the photo "avatar_url". Only a
  // change that contains active asks for inTurn. The answer of the write is returned, because the
  // form needs it to decide whether to close.
  const save = (changes: BotChanges) =>
    write('Could not save', () => updateBot(id, changes), {
      key: Object.keys(changes).join(),
      inTurn: 'active' in changes,
      // Lays the changes over the bot alone and keeps commands and chats. A value of null, for a
      // bot that wasn't found, stays null.
      atOnce: () => load.change((all) => all && { ...all, bot: { ...all.bot, ...changes } }),
    });

  // The webhook's state loads under the same beginning of a key.
  const refresh = () => Promise.all([reloadAll(['bot', id]), load.reload()]).then(([, worked]) => worked);

  // The private chat is fetched or made on demand, so trying the bot a second time needs no other
  // path. Without a chat id, as after a failed write, the page stays where it is.
  async function tryOut({ user_id, name }: BotRow) {
    const chat = (await write('Could not open the chat', () => getOrCreateDM(user_id)))?.value.id;
    if (chat)
      router.push({ pathname: '/(app)/chat/[id]', params: { id: chat, title: name, otherUserId: user_id } });
  }

  // Nothing is sent before the question is answered with yes.
  async function remove({ name }: BotRow) {
    const sure = await confirmDestructive(
      `Delete ${name}?`,
      'It leaves every chat, and the messages it posted are removed too. This can’t be undone.',
    );
    // The order of the conditions matters: a refusal skips the delete, and a failed delete skips
    // leaving, so the page of a bot that still exists stays open.
    if (sure && (await write('Could not delete', () => deleteBot(id)))) leave('/bots');
  }

  // The chats section gets all chats, the private one included. The webhook section gets only
  // those whose type isn't 'dm', because it counts them to decide whether its example link must
  // name a chat.
  return (
    <Screen>
      <ToolHeader title={load.data?.bot.name ?? 'Bot'} />
      <ToolPage load={load} onRefresh={refresh} failure="Could not load the bot" missing={MISSING}>
        {({ bot, commands, chats }) => (
          <>
            <Profile bot={bot} save={save} />
            <Card padded={false}>
              <Row
                title={`Bot is ${bot.active ? 'on' : 'off'}`}
                subtitle="When off it stays in its chats but doesn’t answer or post."
                on={bot.active}
                onChange={(active) => save({ active })}
              />
              <Row
                icon="chatbubble-outline"
                title="Try it in a private chat"
                subtitle="Send /help or one of your commands to see the replies."
                onPress={() => tryOut(bot)}
              />
            </Card>
            <BotCommands botId={id} commands={commands} reload={load} />
            <BotChats bot={bot} chats={chats} reload={load} />
            <BotWebhook bot={bot} chats={chats.filter(({ type }) => type !== 'dm')} />
            <Section>
              <Row icon="trash-outline" title="Delete bot" destructive onPress={() => remove(bot)} />
            </Section>
          </>
        )}
      </ToolPage>
    </Screen>
  );
}

interface ProfileProps {
  bot: BotRow;
  /** Answers `null` when nothing was saved. */
  save: (changes: BotChanges) => Promise<object | null>;
}

/**
 * Shows the bot's face, name and description. The photo is saved as soon as it is uploaded, while
 * name and description wait for the sheet's save button.
 */
function Profile({ bot, save }: ProfileProps) {
  const upload = usePhotoUpload((avatar_url) => save({ avatar_url }));
  const [isEditing, setEditing] = useState(false);
  // Used by both the pencil button and the text beside the photo.
  const edit = () => setEditing(true);
  return (
    <>
      <Card row actions={<IconButton icon="create-outline" label="Edit name and about" onPress={edit} />}>
        <BotPhoto label="Change photo" url={bot.avatar_url} name={bot.name} upload={upload} />
        <Pressable accessibilityRole="button" onPress={edit} style={{ flex: 1 }}>
          <Words kind="heading" numberOfLines={1}>
            {bot.name}
          </Words>
          <Words kind="muted">@{bot.username}</Words>
          <Words tone={bot.description ? undefined : 'muted'} numberOfLines={2}>
            {bot.description ?? 'Tap to add what this bot does'}
          </Words>
        </Pressable>
      </Card>
      <Sheet visible={isEditing} onClose={() => setEditing(false)}>
        <ProfileForm bot={bot} save={save} onClose={() => setEditing(false)} />
      </Sheet>
    </>
  );
}

/**
 * Edits a draft, so closing without saving leaves the bot untouched. A description of null becomes
 * '' because a text field needs a string. The trimmed name decides whether saving is possible: "
 * " counts as empty.
 */
function ProfileForm({ bot, save, onClose }: ProfileProps & { onClose: () => void }) {
  const [{ name, about }, set] = useDraft({ name: bot.name, about: bot.description ?? '' });

  // Closes only after a save that worked. When save answers null, the sheet stays open with what
  // was typed. Outer spaces of the name are dropped here, not while typing: " Helper " is saved as
  // "Helper".
  async function submit() {
    if (await save({ name: name.trim(), description: orNull(about) })) onClose();
  }

  return (
    <SheetBody title="Edit bot" onClose={onClose} onSave={submit} canSave={!!name.trim()}>
      <TextField label="Name" maxLength={40} value={name} onChangeText={(name) => set({ name })} />
      <TextField
        label="About"
        placeholder="What does this bot do?"
        multiline
        maxLength={300}
        value={about}
        onChangeText={(about) => set({ about })}
      />
    </SheetBody>
  );
}
