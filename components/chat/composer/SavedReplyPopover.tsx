import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { useLatest } from '@/lib/async/latest';
import { listSnippets, matchSnippets, noteSnippetUsed, type SavedReply } from '@/queries/chat/savedReplies';
import { Popover, PopoverRow } from './Popover';

const SHORTCUT = /^\/([A-Za-z0-9_-]{0,30})$/;

/** While the whole text is "/" and a word: the saved replies that it could call up. */
export function SavedReplyPopover() {
  const chat = useChatStore();
  const router = useRouter();
  const reading = useLatest();
  const me = useChat((state) => state.me);
  const typed = useChat((state) => (state.editing ? undefined : SHORTCUT.exec(state.text)?.[1]));
  const [replies, setReplies] = useState<SavedReply[] | null>(null);
  const [hintClosed, setHintClosed] = useState(false);
  const wanted = typed !== undefined && !!me;

  // Read anew each time, since the order follows their use.
  useEffect(() => {
    setReplies(null);
    setHintClosed(false);
    if (!wanted) return;
    const isLatest = reading.start();
    // When they cannot be read, nothing is offered and the text stays as typed.
    listSnippets(me).then(
      (found) => isLatest() && setReplies(found),
      () => {},
    );
  }, [wanted, me, reading]);

  if (typed === undefined || !replies) return null;
  const found = matchSnippets(replies, typed);
  if (!replies.length && !hintClosed) {
    return (
      <PopoverRow
        title="Saved replies"
        text="No saved replies yet. Tap to add one, then type / to use it."
        lines={2}
        onPress={() => {
          setHintClosed(true);
          router.push('/(app)/saved-replies');
        }}
      />
    );
  }
  if (!found.length) return null;
  const suggestions = found.map(({ id, shortcut, content }) => ({
    key: id,
    title: `/${shortcut}`,
    text: content,
    lines: 2,
    onPress: () => {
      chat.setState({ text: content });
      noteSnippetUsed(id);
    },
  }));
  return <Popover suggestions={suggestions} />;
}
