import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import {
  addLabelToChat,
  type CustomLabel,
  createCustomLabel,
  LABEL_COLORS,
  removeLabelFromChat,
} from '@/queries/chat/chatExtras';
import { peekChatExtras, setLabelsLocal, setLinkLocal } from '@/services/chat/chatExtras';

/** The colour that the next new label is offered. */
export const nextColor = (): string => LABEL_COLORS[peekChatExtras().labels.length % LABEL_COLORS.length]!;

/** Says so when another label has that name already, in whatever case. */
export function nameIsTaken(name: string, except?: string | null): boolean {
  const taken = peekChatExtras().labels.some(
    (label) => label.id !== except && label.name.toLowerCase() === name.toLowerCase(),
  );
  if (taken) showAlert('Label exists', `You already have a label called “${name}”.`);
  return taken;
}

/** Shows the new label once the backend has it; `null` when it refused. */
export async function addLabel(me: string, name: string, color = nextColor()): Promise<CustomLabel | null> {
  const { data, error } = await createCustomLabel(me, name, color, peekChatExtras().labels.length);
  // The list of now: others may have come into it while the backend was asked, this one among them.
  if (data) setLabelsLocal([...peekChatExtras().labels.filter(({ id }) => id !== data.id), data]);
  else showAlert('Could not add label', friendlyError(error?.message));
  return data;
}

/** Puts a label on a chat or takes it off: on the phone at once, and back when the backend refuses. */
export async function tagChat(me: string, chat: string, label: string, on: boolean): Promise<string | null> {
  setLinkLocal(chat, label, on);
  const { error } = await (on ? addLabelToChat(me, label, chat) : removeLabelFromChat(label, chat));
  if (!error) return null;
  setLinkLocal(chat, label, !on);
  return friendlyError(error.message);
}
