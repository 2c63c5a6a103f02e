/*
 * Shows the comments of a proposal and the box for writing one. Both exported parts work on a load
 * handed in by the caller: Comments renders it and takes a deleted row out of it, and
 * CommentComposer has it reloaded after a post. Whether a comment can be deleted is decided in
 * Comments and reaches the row as the presence of onHold.
 */
import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import type { Load } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { addComment, deleteComment, type ProposalCommentRow } from '@/queries/groups/proposals';
import type { Community } from '../communities/community';

type CommentsLoad = Load<ProposalCommentRow[]>;

/** What members think of a proposal. Holding a comment deletes it, for who wrote it and for admins. */
export function Comments({ comments, community }: { comments: CommentsLoad; community: Community }) {
  const { write } = useWrite();
  // Nothing is written until the dialog is confirmed. The write is not awaited, so remove ends
  // while the deletion is still under way.
  const remove = async (id: string) => {
    if (!(await confirmDestructive('Delete comment?'))) return;
    write('Could not delete', () => deleteComment(id), {
      key: id,
      // Takes the comment out of the loaded list by id; the count in the title reads the same data
      // and drops with it.
      atOnce: () => comments.change((all) => all.filter((comment) => comment.id !== id)),
    });
  };
  return (
    <Column>
      <Words kind="title" accessibilityRole="header">
        {comments.data?.length ? `Comments (${comments.data.length})` : 'Comments'}
      </Words>
      <Loaded load={comments} failure="Could not load the comments">
        {(all) =>
          all.length ? (
            all.map((comment) => (
              <Comment
                key={comment.id}
                comment={comment}
                onHold={
                  community.isAdmin || comment.user_id === community.me ? () => remove(comment.id) : undefined
                }
              />
            ))
          ) : (
            <Words kind="muted">No comments yet. Say what you think.</Words>
          )
        }
      </Loaded>
    </Column>
  );
}

/**
 * Without onHold the bubble ignores a long press, takes no focus and offers no accessibility
 * action. With it, the long press and the 'delete' action run the same callback, so deleting
 * doesn't depend on being able to hold a touch.
 */
function Comment({ comment, onHold }: { comment: ProposalCommentRow; onHold?: () => unknown }) {
  const colors = useSurfaceColors();
  // The author can be missing from the row; the name is then 'Member', and Avatar gets that same
  // name.
  const name = personName(comment.users, 'Member');
  return (
    <Line style={styles.comment}>
      <Avatar url={comment.users?.avatar_url} name={name} size={32} />
      <Pressable
        onLongPress={onHold}
        delayLongPress={350}
        focusable={!!onHold}
        accessibilityActions={onHold && [{ name: 'delete', label: 'Delete comment' }]}
        onAccessibilityAction={onHold}
        style={[styles.bubble, { backgroundColor: colors.fill }]}
      >
        <Words kind="muted">
          <Words style={styles.name}>{name}</Words> · {formatInboxTime(comment.created_at)}
        </Words>
        <Words>{comment.body}</Words>
      </Pressable>
    </Line>
  );
}

export function CommentComposer(props: {
  proposalId: string;
  me: string;
  comments: CommentsLoad;
  /**
   * Called only after a successful post, once the draft has been cut.
   */
  onPosted: () => void;
}) {
  const { proposalId, me, comments, onPosted } = props;
  const colors = useSurfaceColors();
  const [text, setText] = useState('');
  const { write, busy } = useWrite();
  const withId = useNewId();
  // text is the draft as it was when the button was pressed. If 'Good idea' was sent and the box
  // holds 'Good idea but when?' by the time the post is done, 'but when?' stays. If the beginning
  // was edited meanwhile, the box is left as it is.
  const send = async () => {
    // The id is chosen on this side and passed to addComment; withId is told which text it is for.
    const post = () => withId(text, (id) => addComment(proposalId, me, text, id));
    // A failed post ends here, with the draft still in the box.
    if (!(await write('Could not post', post, { reload: comments }))) return;
    // What was typed while it was on its way stays.
    setText((now) => (now.startsWith(text) ? now.slice(text.length).trimStart() : now));
    onPosted();
  };
  return (
    <Line style={[styles.composer, { backgroundColor: colors.card, borderColor: colors.border }]}>
      <GrowingInput
        value={text}
        onChangeText={setText}
        placeholder="Add a comment…"
        accessibilityLabel="Add a comment"
        placeholderTextColor={colors.muted}
        maxLength={2000}
        style={[styles.input, { color: colors.text, backgroundColor: colors.fill }]}
      />
      <IconButton
        icon="arrow-up"
        label="Post comment"
        color={colors.onButton}
        disabled={busy || !text.trim()}
        onPress={send}
        style={[styles.send, { backgroundColor: colors.button }]}
      />
    </Line>
  );
}

const styles = StyleSheet.create({
  comment: { alignItems: 'flex-start' },
  bubble: {
    flexShrink: 1,
    gap: 2,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.m,
  },
  name: { ...type.small, fontWeight: '700' },
  composer: { alignItems: 'flex-end', padding: space.s, borderTopWidth: StyleSheet.hairlineWidth },
  input: {
    ...type.body,
    flex: 1,
    maxHeight: 110,
    paddingHorizontal: space.l,
    paddingVertical: 10,
    borderRadius: 20,
  },
  send: { width: 40, height: 40, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
});
