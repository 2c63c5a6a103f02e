import type { ChatState } from '@/components/chat/open/chatStore';
import { isSame } from '@/components/inbox/open/inboxModel';
import type { ConversationUpdate } from '@/queries/chat/pins';

/**
 * What a change of the chat's own row changes on its screen. A long text that stayed the same may be missing from
 * the row.
 */
export function factsOfRow(chat: ChatState, row: ConversationUpdate): Partial<ChatState> {
  const isDirect = row.type === 'dm';
  const { name, theme_color = null, background_image_url = null, bubble_radius = null } = row;
  const next: Partial<ChatState> = {
    disappearingSeconds: row.disappearing_after_seconds ?? null,
    visuals: { theme_color, background_image_url, bubble_radius },
    slowModeSeconds: row.slow_mode_seconds ?? 0,
    policy: {
      allow_member_to_pin: !!row.allow_member_to_pin || row.can_pin_messages === 'all',
      subscribers_visible: row.subscribers_visible ?? true,
      restrict_saving: !!row.restrict_saving,
      mod_required_for_first_post: !!row.mod_required_for_first_post,
      created_by: row.created_by ?? null,
    },
    ...(!isDirect && {
      ...(name && { title: name }),
      ...(row.avatar_url !== undefined && { chatAvatar: row.avatar_url }),
      ...(row.description !== undefined && { description: row.description }),
      ...(row.rules !== undefined && { rules: row.rules }),
      adminsOnlyPost: row.type === 'group' && (!!row.admins_only_post || !!row.announce_only),
    }),
  };
  // The row changes with every message; what stayed the same must not draw the chat again.
  return onlyChanged(chat, next);
}

export function onlyChanged(chat: ChatState, next: Partial<ChatState>): Partial<ChatState> {
  const changed = Object.entries(next).filter(([key, value]) => !isSame(value, chat[key as keyof ChatState]));
  return Object.fromEntries(changed);
}
