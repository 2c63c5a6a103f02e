/*
 * Shows the comments of a wiki page and the bar for adding one. The list and the composer are
 * separate components that take the same page props, and both hand the page's `load` to their
 * writes as the one to reload. Neither keeps a copy of the comments, so a new or deleted one shows
 * up through that load.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PageBar, PageLabel } from '@/components/publishing/Page';
import { Avatar } from '@/components/ui/Avatar';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { IconButton } from '@/components/ui/IconButton';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { canModerateWiki, commentOnPage, deleteComment } from '@/queries/publishing/wiki';
import { type WikiPageProps, whoIs } from './readWikiPage';

export function Comments({ comments, people, group, load }: WikiPageProps) {
  const me = useMyUserId()!;
  const { write } = useWrite();

  // The comment's own id serves as the key of the write, which keeps deletes of different comments
  // apart. Nothing is removed from the list here; the change comes with the reload.
  async function remove(id: string) {
    if (await confirmDestructive('Delete this comment?'))
      await write('Could not delete the comment', () => deleteComment(id), { key: id, reload: load });
  }

  // An author may be missing from `people`, in which case the avatar gets "?" as its name. The
  // delete button appears on one's own comments, and on all of them for those who may moderate
  // this wiki.
  return (
    <>
      <PageLabel text={comments.length ? `Comments (${comments.length})` : 'Comments'} />
      {!comments.length && (
        <Words kind="muted">No comments yet. Spotted something to fix? Say so here.</Words>
      )}
      {comments.map(({ id, user_id, body, created_at }) => (
        <Line key={id} gap="m" style={styles.comment}>
          <Avatar url={people[user_id]?.avatar_url} name={personName(people[user_id], '?')} size={30} />
          <View style={styles.grow}>
            <Words style={styles.name}>
              {user_id === me ? 'You' : whoIs(user_id, people, me)}{' '}
              <Words kind="caption" style={styles.time}>
                · {formatInboxTime(created_at)}
              </Words>
            </Words>
            <Words>{body}</Words>
          </View>
          {(user_id === me || canModerateWiki(group, me)) && (
            <IconButton icon="trash-outline" label="Delete comment" size={18} onPress={() => remove(id)} />
          )}
        </Line>
      ))}
    </>
  );
}

/**
 * The draft text is state of this component alone, so typing doesn't render the list of comments
 * again.
 */
export function CommentComposer({ page, load }: WikiPageProps) {
  const me = useMyUserId()!;
  const colors = useSurfaceColors();
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [text, setText] = useState('');

  // `text` is the value from when send was pressed, while `now` is what the field holds when the
  // write is done. If "Hi" was sent and the field now reads "Hi there", " there" stays; if it was
  // changed to "Hello", nothing is cut. After a failed write the function returns early and the
  // whole text remains.
  async function send() {
    if (
      !(await write(
        'Could not post your comment',
        () => withId(text.trim(), (id) => commentOnPage(page.id, me, text, id)),
        { reload: load },
      ))
    )
      return;
    // What was typed on while it was on its way stays.
    setText((now) => (now.startsWith(text) ? now.slice(text.length) : now));
  }

  return (
    <PageBar>
      <View style={styles.grow}>
        <GrowingInput
          accessibilityLabel="Add a comment"
          placeholder="Add a comment"
          placeholderTextColor={colors.muted}
          maxLength={2000}
          value={text}
          onChangeText={setText}
          style={[styles.input, { color: colors.text, backgroundColor: colors.fill }]}
        />
      </View>
      <IconButton
        icon="send"
        label="Post comment"
        size={18}
        color={colors.onButton}
        disabled={!text.trim() || busy}
        onPress={send}
        style={[styles.send, { backgroundColor: colors.button }]}
      />
    </PageBar>
  );
}

const styles = StyleSheet.create({
  comment: { alignItems: 'flex-start' },
  grow: { flex: 1 },
  name: { fontWeight: '600' },
  time: { fontWeight: '400' },
  input: {
    fontSize: 16,
    lineHeight: 22,
    maxHeight: 130,
    paddingHorizontal: space.l,
    paddingVertical: 10,
    borderRadius: radius.l,
  },
  send: { width: 42, height: 42, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
});
