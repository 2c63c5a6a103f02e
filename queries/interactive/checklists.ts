import { made } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { liveViews } from '@/queries/interactive/liveViews';

/** Every checklist message begins with this. */
export const CHECKLIST_PREFIX = '☑️ ';
export const MAX_CHECKLIST_ITEMS = 30;

interface ChecklistPerson {
  id: string;
  name: string;
  avatar_url: string | null;
}

export interface ChecklistItem {
  id: string;
  text: string;
  position: number;
  done_at: string | null;
  done_by: ChecklistPerson | null;
}

/** A checklist as it stands for me. */
interface ChecklistView {
  id: string;
  message_id: string;
  title: string;
  items: ChecklistItem[];
  can_tick: boolean;
  can_add: boolean;
}

export interface ChecklistSettings {
  othersCanTick: boolean;
  othersCanAdd: boolean;
}

/** "missing" is a message that only looks like a checklist. */
type ChecklistState =
  | { status: 'loading'; view: null }
  | { status: 'ready'; view: ChecklistView }
  | { status: 'missing'; view: null };

export const isChecklistContent = (content: string | null | undefined): boolean =>
  !!content?.startsWith(CHECKLIST_PREFIX);

/** A second try under the same `messageId` makes no second checklist. */
export const sendChecklist = (
  conversationId: string,
  title: string,
  items: string[],
  settings: ChecklistSettings,
  messageId: string,
) =>
  made(
    supabase.rpc('send_checklist', {
      p_message_id: messageId,
      p_conversation_id: conversationId,
      p_title: title.trim(),
      p_items: items.map((item) => item.trim()).filter(Boolean),
      p_settings: { others_can_tick: settings.othersCanTick, others_can_add: settings.othersCanAdd },
    }),
  );

const checklists = liveViews<ChecklistView>({
  table: 'checklists',
  channel: 'checklist',
  read: async (messageIds) => {
    const { data } = await supabase.rpc('get_checklists_for_messages', { p_message_ids: messageIds });
    return data as ChecklistView[] | null;
  },
  keyOf: (view) => view.message_id,
  rowOf: (_messageId, view) => view?.id ?? null,
  forgetsMissing: true,
});

/** The checklist of a message, kept current while its card is shown. */
export function useChecklist(messageId: string): ChecklistState {
  const { view, known } = checklists.useView(messageId);
  if (view) return { status: 'ready', view };
  return { status: known ? 'missing' : 'loading', view: null };
}

/** Ticks or unticks an item. The result is an error text. */
export const toggleChecklistItem = (
  messageId: string,
  itemId: string,
  done: boolean,
  ticker: ChecklistPerson,
): Promise<string | null> =>
  checklists.change(
    messageId,
    (view) => ({
      ...view,
      items: view.items.map((item) =>
        item.id === itemId
          ? { ...item, done_at: done ? new Date().toISOString() : null, done_by: done ? ticker : null }
          : item,
      ),
    }),
    () =>
      supabase.rpc('toggle_checklist_item', {
        p_item_id: itemId,
        p_done: done,
      }),
  );

/** A second try under the same `itemId` adds no second item. The result is an error text. */
export const addChecklistItem = (
  messageId: string,
  checklistId: string,
  text: string,
  itemId: string,
): Promise<string | null> =>
  checklists.change(messageId, null, () =>
    supabase.rpc('add_checklist_item', {
      p_checklist_id: checklistId,
      p_text: text.trim(),
      p_item_id: itemId,
    }),
  );
