/*
 * Lists the user's bots and creates new ones, up to a limit. The list opens a bot's page on a tap,
 * and both the header button and the empty list's button lead through the same limit check to the
 * form. The form keeps a draft, suggests a username from the name and uploads the photo ahead of
 * the bot itself. After creation it closes and goes to the new bot's page. A creation whose answer
 * got lost is recognised by comparing the user's bots with those known earlier.
 */
import { router } from 'expo-router';
import { useState } from 'react';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { useDraft } from '@/components/ui/useDraft';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { dotted, orNull } from '@/lib/text/words';
import { useMyUserId } from '@/lib/user/session';
import { BOT_USERNAME_RE, type BotRow, createBot, listMyBots } from '@/queries/assistant/bots';
import { BotPhoto, usePhotoUpload } from './BotPhoto';
import { plainWord, suggestUsername } from './words';

/**
 * Compared with the number of loaded bots: with 4 the form opens, with 5 the alert appears
 * instead.
 */
const MOST_BOTS = 5;
/**
 * Only the wording, shown as hint and as error. The check itself is BOT_USERNAME_RE, so the two
 * have to be changed together.
 */
const USERNAME_RULE = '5–30 letters, numbers or _, ending in "bot".';
const NO_BOTS = {
  icon: 'hardware-chip-outline',
  title: 'Make your own bot',
  body: 'Give it a name and photo, teach it commands like /rules or /wifi with ready replies, add it to your groups, and let other apps post into a chat through its webhook.',
  action: 'Create a bot',
} as const;

export function BotsScreen() {
  const me = useMyUserId() ?? '';
  // Without a user id nothing is read; the empty string merely fills the key until the id is
  // there.
  const bots = useLoad(['bots', me], () => listMyBots(me), { enabled: !!me });
  const [isCreating, setCreating] = useState(false);
  const count = bots.data?.length ?? 0;

  // Every way to the form on this screen passes through here, so the limit needs checking in one
  // place.
  function create() {
    if (count < MOST_BOTS) return setCreating(true);
    showAlert('Bot limit reached', `You can have up to ${MOST_BOTS} bots. Delete one to make another.`);
  }

  return (
    <Screen>
      <ToolHeader action={{ icon: 'add', label: 'New bot', onPress: create }} />
      <LoadedList
        load={bots}
        spaced
        failure="Could not load your bots"
        empty={{ ...NO_BOTS, onAction: create }}
        header={
          count ? (
            <Words kind="muted" style={{ marginBottom: space.m }}>
              Bots answer slash commands in the groups you add them to, and can post messages sent from other
              apps.
            </Words>
          ) : null
        }
        row={(bot) => (
          <Card padded={false}>
            <Row
              title={bot.name}
              subtitle={dotted(`@${bot.username}`, !bot.active && 'Off')}
              oneLine
              leading={<Avatar url={bot.avatar_url} name={bot.name} size={44} />}
              onPress={() => router.push(`/bots/${bot.id}`)}
            />
          </Card>
        )}
      />
      <Sheet visible={isCreating} onClose={() => setCreating(false)}>
        <NewBotForm known={bots.data ?? []} onClose={() => setCreating(false)} />
      </Sheet>
    </Screen>
  );
}

/** The username follows the name until it is typed. */
const BLANK = { name: '', username: null as string | null, about: '', photo: null as string | null };

/**
 * Collects the new bot's details; nothing but the photo is sent before the button is pressed.
 */
function NewBotForm({ known, onClose }: { known: BotRow[]; onClose: () => void }) {
  const me = useMyUserId()!;
  // Fixed at the form's first render, although known may change with a later reload. If it
  // followed, a bot made by a try without an answer would count as an older one, and findOrThrow
  // would no longer recognise it.
  const [older] = useState(known);
  const [draft, set] = useDraft(BLANK);
  // The uploaded address only goes into the draft and reaches the bot when it is created.
  const upload = usePhotoUpload((photo) => set({ photo }));
  const { write, busy } = useWrite();
  const name = draft.name.trim();
  // Null means the username was never typed, so it is derived: "Family Helper" gives
  // "family_helper_bot". Once the field has been edited its text stands, even when it was cleared,
  // because ?? replaces null but not ''.
  const username = draft.username ?? suggestUsername(name);
  const isValid = BOT_USERNAME_RE.test(username);

  /** The bot of a try that arrived though its answer didn't: its username is taken, by itself. */
  async function findOrThrow(error: unknown) {
    // If this list can't be read either, it counts as empty, so that the error of the creation is
    // the one reported and not that of the lookup.
    const mine = await listMyBots(me).catch(() => []);
    // The username alone isn't enough. If the user already had "family_helper_bot" and tries to
    // make it again, the creation fails and the old bot is found, but its id is among the older
    // ones, so the error stands.
    const found = mine.find((bot) => bot.username === username && !older.some(({ id }) => id === bot.id));
    if (!found) throw error;
    return found;
  }

  // The lookup sits inside the write, so a bot that it finds is treated just like a normal answer.
  // After a real failure the form stays open with its draft. On success the sheet is closed before
  // the bot's page is opened.
  async function create() {
    const bot = { name, username, description: orNull(draft.about), avatar_url: draft.photo };
    const made = await write('Could not create the bot', () => createBot(bot).catch(findOrThrow));
    if (!made) return;
    onClose();
    router.push(`/bots/${made.value.id}`);
  }

  // The button also waits for a running upload, since creating the bot earlier would send it
  // without the photo. An empty username shows no error, only the hint, so the form doesn't
  // complain before anything was entered.
  return (
    <SheetBody
      title="New bot"
      onClose={onClose}
      footer={
        <Button
          label="Create bot"
          busy={busy}
          busyLabel="Creating…"
          disabled={!name || !isValid || upload.busy}
          onPress={create}
        />
      }
    >
      <Line gap="m">
        <BotPhoto label="Bot photo" url={draft.photo} name={name || 'Bot'} upload={upload} />
        <Words kind="muted">{upload.busy ? 'Uploading…' : 'Tap to add a photo (optional)'}</Words>
      </Line>
      <TextField
        label="Name"
        placeholder="e.g. Family Helper"
        autoFocus
        maxLength={40}
        value={draft.name}
        onChangeText={(name) => set({ name })}
      />
      <TextField
        label="Username"
        placeholder="family_helper_bot"
        autoCapitalize="none"
        autoCorrect={false}
        maxLength={30}
        hint={USERNAME_RULE}
        error={username && !isValid ? USERNAME_RULE : null}
        value={username}
        onChangeText={(typed) => set({ username: plainWord(typed) })}
      />
      <TextField
        label="About (optional)"
        placeholder="What does this bot do?"
        multiline
        maxLength={300}
        value={draft.about}
        onChangeText={(about) => set({ about })}
      />
    </SheetBody>
  );
}
