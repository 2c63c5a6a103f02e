/*
 * Manages the link through which other apps post as a bot. Whether a token exists is loaded as a
 * plain yes or no; the token itself is known here only from the answer that creates it, and is
 * held in state until its sheet closes. Making or revoking a token writes the new yes or no
 * straight into the load, which decides what the buttons offer. The ids of the given chats are
 * listed for copying, since the link may have to name one.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { copy } from '@/components/assistant/copy';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { EditorSheet } from '@/components/ui/EditorSheet';
import { SheetBody } from '@/components/ui/FormSheet';
import { loads } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Section } from '@/components/ui/Row';
import { FieldLabel } from '@/components/ui/TextField';
import { confirmAction, confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import {
  type BotChatRow,
  type BotRow,
  botHasToken,
  botWebhookUrl,
  newBotToken,
  revokeBotToken,
} from '@/queries/assistant/bots';
import { chatLabel, curlExample } from './words';

const HOW =
  'Let another app or script post messages as this bot: send a POST with { "text": "…" } to its webhook link. If the bot is in more than one group or channel, add &chat=<chat id> to the link.';
/**
 * Asked only when a token is known to exist, because making another ends the link in use.
 */
const REPLACING = {
  title: 'Make a new token?',
  message: 'The old webhook link stops working straight away.',
  action: 'New token',
};

interface Props {
  bot: BotRow;
  /** The groups and channels that it is in. */
  chats: BotChatRow[];
}

export function BotWebhook({ bot, chats }: Props) {
  // Starts with the same two parts as the key of the bot's page, so reloading by that beginning
  // reaches this state too. The same key is used below to overwrite it.
  const key = ['bot', bot.id, 'token'];
  const hasToken = useLoad(key, () => botHasToken(bot.id));
  const { write, busy } = useWrite();
  // Kept only while its sheet is open.
  const [token, setToken] = useState<string | null>(null);
  // Clearing the token also closes the sheet, since the token is the sheet's subject.
  const forget = () => setToken(null);

  // A link in use must not be replaced unasked, only because its state is still on the way.
  const isAsking = hasToken.data === undefined && !hasToken.error;

  /** Also when the state could not be read, and whatever a read that began earlier says. */
  function know(isOn: boolean) {
    // Cancelling comes before writing: a read still under way could otherwise finish later and put
    // its older answer over the new one.
    loads.cancelQueries({ queryKey: key });
    loads.setQueryData(key, isOn);
  }

  // Makes a token, after a question if it would replace one. When no token exists there is nothing
  // to lose, so it goes ahead at once. A refusal ends it before anything is sent.
  async function makeLink() {
    if (hasToken.data && !(await confirmAction(REPLACING))) return;
    const made = await write('Could not make a token', () => newBotToken(bot.id));
    // Only the answer may have been lost.
    if (!made) return hasToken.reload();
    // Opens the sheet with the link. This is the one moment the token can be shown, as the load
    // keeps no more than a yes or no.
    setToken(made.value);
    know(true);
  }

  // The state changes to off only after the server has confirmed it. The pill and this button then
  // disappear, and the other button reads "Create webhook link" again.
  async function turnOff() {
    const sure = await confirmDestructive(
      'Turn off the webhook?',
      'Apps using the link can no longer post. You can make a new link later.',
      'Turn off',
    );
    if (sure && (await write('Could not turn it off', () => revokeBotToken(bot.id)))) know(false);
  }

  return (
    <>
      <Section title="Incoming webhook">
        <Column style={styles.part}>
          <Words kind="muted">{HOW}</Words>
          {hasToken.data && <Pill label="Webhook is on" icon="checkmark-circle" tone="success" />}
          <Button
            label={hasToken.data ? 'Make a new link' : 'Create webhook link'}
            kind="secondary"
            disabled={busy || isAsking}
            onPress={makeLink}
          />
          {hasToken.data && (
            <Button label="Turn off webhook" kind="danger" disabled={busy} onPress={turnOff} />
          )}
        </Column>
        {chats.length > 0 && (
          <Column gap="s" style={styles.part}>
            <FieldLabel text="Chat ids" />
            {chats.map((chat) => (
              <Copyable
                key={chat.conversation_id}
                item="Chat id"
                text={chat.conversation_id}
                shown={`${chatLabel(chat)}: ${chat.conversation_id}`}
              />
            ))}
          </Column>
        )}
      </Section>
      <EditorSheet subject={token} onClose={forget}>
        {(token) => <NewToken bot={bot} chats={chats} token={token} onClose={forget} />}
      </EditorSheet>
    </>
  );
}

/**
 * Shows the new link, the bare token and a ready command. Both ways of closing call onClose, which
 * drops the token from the parent's state.
 */
function NewToken({ bot, chats, token, onClose }: Props & { token: string; onClose: () => void }) {
  const link = botWebhookUrl(token);
  // With two or more chats the example names the first one, because the link alone doesn't say
  // where to post. With one chat, or none, the plain link is used. So for chats A and B the
  // example carries A's id, while "Copy link" still copies the link without it.
  const example = curlExample(chats.length > 1 ? botWebhookUrl(token, chats[0]?.conversation_id) : link);
  return (
    <SheetBody
      title="Your webhook link"
      onClose={onClose}
      footer={
        <>
          <Button label="Copy link" onPress={() => copy(link, 'Link copied')} />
          <Button label="Done" kind="cancel" onPress={onClose} />
        </>
      }
    >
      <Notice
        tone="warning"
        text={`Copy it now: for your safety it’s only shown this once. Anyone with this link can post as ${bot.name}.`}
      />
      <Copyable label="Link" item="Link" text={link} />
      <Copyable label="Token on its own" item="Token" text={token} />
      <Copyable label="Example" item="Example" text={example} />
    </SheetBody>
  );
}

/** A text to be taken elsewhere: a tap copies it. */
function Copyable(props: { label?: string; item: string; text: string; shown?: string }) {
  // What is shown may differ from what is copied: a chat id is displayed as "Family: 123" but only
  // "123" is copied. Without shown, both are the same text.
  const { label, item, text, shown = text } = props;
  const colors = useSurfaceColors();
  return (
    <View>
      {!!label && <FieldLabel text={label} />}
      <Pressable accessibilityRole="button" onPress={() => copy(text, `${item} copied`)}>
        <Line style={[styles.box, { backgroundColor: colors.fill }]}>
          <Words selectable style={styles.code}>
            {shown}
          </Words>
          <Ionicons name="copy-outline" size={18} color={colors.accent} />
        </Line>
      </Pressable>
    </View>
  );
}

/**
 * The text takes the width left beside the icon, and minWidth 0 lets it shrink below its content,
 * so a long link doesn't push the icon out of the box.
 */
const styles = StyleSheet.create({
  part: { padding: space.l },
  box: { padding: space.m, borderRadius: radius.m },
  code: { ...type.small, flex: 1, minWidth: 0, fontFamily: 'monospace' },
});
