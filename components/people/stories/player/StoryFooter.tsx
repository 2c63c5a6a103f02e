/*
 * The bar at the bottom of a story: a view count on my own, a reply field on somebody else's. The
 * reply text belongs to the parent, which can therefore pause the story while something is typed.
 * A reply goes out as a chat message that names the author, and while the field is empty its
 * button forwards the story instead.
 */
import { router } from 'expo-router';
import { StyleSheet } from 'react-native';
import { SCRIM } from '@/components/people/profile/tiles';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { IconButton } from '@/components/ui/IconButton';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { space, theme } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { messageUser } from '@/queries/chat/messageUser';
import type { UserBrief } from '@/queries/people/people';
import { getStoryViewers, type StoryRow } from '@/queries/people/stories';

/** Below my own story. It counts the first page of viewers. */
export function ViewsBar({ storyId, onPress }: { storyId: string; onPress: () => unknown }) {
  // The viewer reloads this same key once its own view has been recorded; changing it here alone
  // would leave the count stale.
  const views = useLoad(['story-view-count', storyId], async () => (await getStoryViewers(storyId)).length);
  const label = views.data === undefined ? 'Views' : countOf(views.data, 'view');
  return (
    <Button icon="eye-outline" label={label} color={theme.darkCard} onPress={onPress} style={styles.views} />
  );
}

export function ReplyBar(props: {
  me: string;
  author: UserBrief;
  story: StoryRow;
  text: string;
  onChange: (text: string) => void;
  onFocus: () => void;
  /** After the person has read that it was sent. */
  onDone: () => void;
}) {
  const { me, author, story, text, onChange, onFocus, onDone } = props;
  const { write, busy } = useWrite();
  const withId = useNewId();
  const name = personName(author, 'User');
  // Decides both the button and whether `send` does anything: a text of spaces shows "Forward" and
  // isn't sent.
  const reply = text.trim();

  async function deliver() {
    const content = `↪ Replying to ${name}'s story\n\n${reply}`;
    // The id is asked for by the full content, heading included, and becomes the id of the
    // message.
    const { id, error } = await withId(content, (messageId) =>
      messageUser(me, author.id, content, messageId),
    );
    // Without a conversation id the general text replaces whatever error came back. With one,
    // `error` alone decides whether the write succeeded.
    return { error: id ? error : 'Could not open conversation' };
  }

  async function send() {
    // When sending fails, the text stays in the field for another try.
    if (!reply || !(await write('Error', deliver))) return;
    // Holds the story before the text is cleared. The text was what paused it, so without this it
    // would run on behind the alert.
    onFocus();
    onChange('');
    showAlert('Sent', 'Your reply was sent', [{ text: 'OK', onPress: onDone }]);
  }

  // The receiving screen gets the media by address, and any type other than video is passed on as
  // an image.
  const forward = () =>
    router.push({
      pathname: '/(app)/forward',
      params: {
        content: `↪ ${name}'s story`,
        media_url: story.media_url,
        media_type: story.media_type === 'video' ? 'video' : 'image',
        original_sender: name,
      },
    });

  return (
    <Line gap="m" style={styles.reply}>
      <TextField
        placeholder={`Reply to ${name}…`}
        maxLength={500}
        returnKeyType="send"
        background={SCRIM}
        value={text}
        onChangeText={onChange}
        onFocus={onFocus}
        onSubmitEditing={send}
        style={styles.field}
      />
      {reply ? (
        <IconButton
          icon="send"
          label="Send reply"
          size={26}
          color={theme.white}
          disabled={busy}
          onPress={send}
        />
      ) : (
        <IconButton
          icon="arrow-redo-outline"
          label="Forward"
          size={26}
          color={theme.white}
          onPress={forward}
        />
      )}
    </Line>
  );
}

const styles = StyleSheet.create({
  views: { alignSelf: 'center', margin: space.m },
  reply: { padding: space.m },
  field: { flex: 1 },
});
