import { changed } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { emitSystemMessage, getName } from '@/queries/groups/members';

/** Protects what is said in a direct chat, or stops that, and tells both people in it. */
export async function setDmProtect(
  conversationId: string,
  userId: string,
  on: boolean,
): Promise<{ error: string | null }> {
  const { error } = await changed(
    supabase.from('conversations').update({ restrict_saving: on }).eq('id', conversationId).select('id'),
    'You are not in this chat.',
  );
  if (error) return { error: error.message };
  const name = await getName(userId).catch(() => 'Someone');
  const change = on ? 'turned on' : 'turned off';
  await emitSystemMessage(conversationId, userId, 'protect', `${name} ${change} content protection`);
  inboxChanged();
  return { error: null };
}
