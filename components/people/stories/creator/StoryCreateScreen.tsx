/*
 * Lets the user pick media, decorate each item, choose an audience and post it all as stories. The
 * picker opens as soon as the screen does, and `useDrafts` then supplies the drafts and the
 * selected index. The stage, the caption field and the sticker sheets show the selected draft and
 * send their edits through `change`. Posting runs inside `write`, whose `busy` locks the strip and
 * the panel's controls meanwhile. The screen closes after success and stays open after a failure.
 */
import { router } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CLOSE_FRIENDS_GREEN } from '@/components/people/profile/tiles';
import { useLeave } from '@/components/people/stories/useLeave';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { confirmAction } from '@/lib/feedback/dialogs';
import { DarkTheme, space, theme } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { countOf } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { listCloseFriends } from '@/queries/people/closeFriends';
import { DraftStage, type StickerKind } from './DraftStage';
import { DraftStrip } from './DraftStrip';
import { postDrafts } from './postDrafts';
import { PollEditor, QuestionEditor } from './stickerEditors';
import { type StoryDraft, storyCount } from './storyDraft';
import { useDrafts } from './useDrafts';

/**
 * `stories` counts what will be posted, not what was picked, so one long video can already give
 * the plural. With 3 stories the label is "Share 3 with close friends" or "Post 3 stories".
 */
function postLabel(stories: number, isClose: boolean): string {
  if (stories > 1) return isClose ? `Share ${stories} with close friends` : `Post ${stories} stories`;
  return isClose ? 'Share with close friends' : 'Post to story';
}

/** Whom the new stories are for: as the settings say, until it is switched here. */
function useAudience(me: string) {
  const byDefault = usePrefs().story_audience === 'close_friends';
  // The state starts undefined, so `isClose` follows the setting, even if that loads or changes
  // later. The first `setClose` fixes it for this screen and leaves the setting alone.
  const [isClose = byDefault, setClose] = useState<boolean>();
  // Undefined until the list has loaded, which must be kept apart from a known 0.
  const friends = useLoad(['close-friends', me], () => listCloseFriends(me)).data?.length;

  async function toggle() {
    // Switching back to everyone needs no check. Switching to close friends is held up only by a
    // list known to be empty; while the number is unknown it goes through.
    if (isClose || friends !== 0) return setClose(!isClose);
    const wantsToAdd = await confirmAction({
      title: 'No close friends yet',
      message: 'Add people to your close friends list first. Only they will see these stories.',
      cancel: 'Not now',
      action: 'Add people',
    });
    // The audience stays at everyone here, so after adding people one has to tap the switch again.
    if (wantsToAdd) router.push('/(app)/close-friends');
  }

  // Without a number the sentence on the screen still reads well: "Only your close friends will
  // see this story."
  return {
    isClose,
    toggle,
    friends: friends === undefined ? 'close friends' : countOf(friends, 'close friend'),
  };
}

/** Photos and videos become stories, each with its caption and stickers. */
export function StoryCreateScreen() {
  const me = useMyUserId() ?? '';
  const leave = useLeave();
  const { drafts, selected, select, pick, capture, change, remove, keepOnly } = useDrafts();
  const { isClose, toggle, friends } = useAudience(me);
  const { write, busy } = useWrite();
  // A fraction from 0 to 1 that `postDrafts` reports through `setProgress`. The button shows it as
  // a whole percentage, so 0.426 reads "43%".
  const [progress, setProgress] = useState(0);
  // One value serves both sheets, so the poll and the question editor can't be open together. Null
  // closes both.
  const [editing, setEditing] = useState<StickerKind | null>(null);
  // Undefined while nothing has been picked. The stage then gives way to the choose button, and
  // the caption, stickers and posting are disabled.
  const draft = drafts[selected];
  const stories = storyCount(drafts);

  // Who changes their mind at the first picker wants no story.
  const begin = useEffectEvent(async () => (await pick()) || leave());
  // Runs once, when the screen opens. `void` drops the promise, because React would take a value
  // returned from an effect for its cleanup function.
  useEffect(() => void begin(), []);

  // Progress goes back to 0 first, or a second attempt would begin with the percentage at which
  // the last one stopped.
  async function post() {
    setProgress(0);
    // On an error, the drafts that `postDrafts` reports as left go to `keepOnly` before the
    // outcome is returned, so another attempt deals with those and not with the whole selection.
    // The outcome still goes back to `write`, and the screen closes only if `write` gives
    // something back.
    const posted = await write('Could not post your story', async () => {
      const outcome = await postDrafts(me, drafts, isClose ? 'close_friends' : 'everyone', setProgress);
      if (outcome.error) keepOnly(outcome.left);
      return outcome;
    });
    if (posted) leave();
  }

  const closeEditor = () => setEditing(null);
  // Both editors save through here. A patch such as `{ poll }` names one sticker, so the draft's
  // other sticker and its caption aren't part of the change. Closing without saving calls
  // `closeEditor` alone and changes nothing.
  function saveSticker(patch: Partial<StoryDraft>) {
    change(patch);
    closeEditor();
  }

  return (
    <DarkTheme>
      <StatusBar style="light" />
      <Screen top>
        <Line style={styles.bar}>
          <IconButton icon="close" label="Close" size={28} color={theme.white} onPress={leave} />
          <Words kind="title" center accessibilityRole="header" style={styles.grow}>
            {drafts.length > 1 ? `New story · ${selected + 1} of ${drafts.length}` : 'New story'}
          </Words>
          <IconButton
            icon="camera-outline"
            label="Take a photo"
            size={26}
            color={theme.white}
            disabled={busy}
            onPress={capture}
          />
        </Line>
        {draft ? (
          <DraftStage draft={draft} onChange={change} onEdit={setEditing} />
        ) : (
          <View style={styles.nothing}>
            <Button kind="secondary" icon="images-outline" label="Choose photos or videos" onPress={pick} />
          </View>
        )}
        <Column style={styles.panel}>
          {draft && (
            <DraftStrip
              drafts={drafts}
              selected={selected}
              locked={busy}
              onSelect={select}
              onRemove={remove}
              onAdd={pick}
            />
          )}
          <Line wrap>
            <Button
              small
              kind={draft?.poll ? 'secondary' : 'cancel'}
              icon="stats-chart"
              label={draft?.poll ? 'Edit poll' : 'Poll'}
              disabled={!draft || busy}
              onPress={() => setEditing('poll')}
            />
            <Button
              small
              kind={draft?.question ? 'secondary' : 'cancel'}
              icon="help-circle-outline"
              label={draft?.question ? 'Edit question' : 'Question'}
              disabled={!draft || busy}
              onPress={() => setEditing('question')}
            />
            <Button
              small
              kind="cancel"
              color={isClose ? CLOSE_FRIENDS_GREEN : undefined}
              icon={isClose ? 'star' : 'globe-outline'}
              label={isClose ? 'Close friends' : 'Everyone'}
              accessibilityLabel={
                isClose
                  ? 'Audience: close friends only. Tap for everyone'
                  : 'Audience: everyone. Tap for close friends only'
              }
              disabled={busy}
              onPress={toggle}
            />
          </Line>
          {isClose && (
            <Words kind="muted" tone="success">
              Only your {friends} will see {stories > 1 ? 'these stories' : 'this story'}.
            </Words>
          )}
          <TextField
            placeholder={drafts.length > 1 ? 'Add a caption to this one…' : 'Add a caption…'}
            maxLength={200}
            editable={!!draft && !busy}
            value={draft?.caption ?? ''}
            onChangeText={(caption) => change({ caption })}
          />
          <Button
            icon={isClose ? 'star' : 'send'}
            color={isClose ? CLOSE_FRIENDS_GREEN : undefined}
            label={busy ? `Posting… ${Math.round(progress * 100)}%` : postLabel(stories, isClose)}
            disabled={!draft || busy}
            onPress={post}
          />
        </Column>
      </Screen>
      <Sheet visible={editing === 'poll'} onClose={closeEditor}>
        <PollEditor
          sticker={draft?.poll ?? null}
          onSave={(poll) => saveSticker({ poll })}
          onClose={closeEditor}
        />
      </Sheet>
      <Sheet visible={editing === 'question'} onClose={closeEditor}>
        <QuestionEditor
          sticker={draft?.question ?? null}
          onSave={(question) => saveSticker({ question })}
          onClose={closeEditor}
        />
      </Sheet>
    </DarkTheme>
  );
}

/**
 * `grow` gives the title all the width between the two icon buttons, and `nothing` fills the
 * stage's place, so the panel stays at the bottom before anything is picked.
 */
const styles = StyleSheet.create({
  bar: { padding: space.m },
  grow: { flex: 1 },
  nothing: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  panel: { padding: space.l },
});
