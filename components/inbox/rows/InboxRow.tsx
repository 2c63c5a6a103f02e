/*
 * Gathers what the store, settings and chat extras know of one chat and hands it to `ChatRow` as
 * props. Presence and marks are looked up by the partner's id, the rest by the chat's. What
 * `describeRow` returns is spread last, so it would win over a prop of the same name set before
 * it.
 */
import { describeRow, partnerOf } from '@/components/inbox/open/inboxModel';
import { useInbox } from '@/components/inbox/open/inboxStore';
import { useChatSwipe } from '@/lib/settings/chatSwipe';
import { usePrefs } from '@/lib/settings/prefs';
import type { InboxItem } from '@/queries/chat/conversations';
import { useChatExtras } from '@/services/chat/chatExtras';
import { ChatRow } from './ChatRow';
import type { ChatRowActions } from './rowActions';
import { useLastMessage } from './useLastMessageMeta';

/** A chat of the list with all that is known of it. It follows its own chat only, so that others leave it alone. */
export function InboxRow({ item, actions }: { item: InboxItem; actions: ChatRowActions }) {
  const { id } = item.conversation;
  const extras = useChatExtras();
  const swipe = useChatSwipe();
  const { compact_inbox: compact } = usePrefs();
  const me = useInbox((inbox) => inbox.me);
  const partner = partnerOf(item, me);
  // The hooks below must run for every chat, so one without a partner needs some key as well.
  const partnerId = partner?.user_id ?? '';
  const state = useInbox((inbox) => inbox.states.get(id));
  const draft = useInbox((inbox) => inbox.drafts.get(id));
  // `null` when the chat has no state yet or nothing is live, as `ChatRow` expects.
  const live = useInbox((inbox) => inbox.states.get(id)?.live ?? null);
  const online = useInbox((inbox) => inbox.online.has(partnerId));
  const mark = useInbox((inbox) => inbox.marks.get(partnerId));
  const last = useLastMessage(item);
  return (
    <ChatRow
      item={item}
      currentUserId={me}
      avatarUrl={partner?.users?.avatar_url ?? null}
      online={online}
      statusEmoji={mark?.emoji ?? null}
      presenceStatus={mark?.status ?? null}
      verified={!!mark?.verified}
      live={live}
      compact={compact}
      swipeLeft={swipe.left}
      swipeRight={swipe.right}
      actions={actions}
      {...describeRow(item, { me, state, extras, last, draft })}
    />
  );
}
