import { useNewId } from '@/components/ui/load/useNewId';
import { friendlyError } from '@/lib/backend/friendlyError';
import { unwrap } from '@/lib/backend/result';
import { showAlert } from '@/lib/feedback/alerts';
import {
  addLabelToChat,
  type CustomLabel,
  createCustomLabel,
  deleteCustomLabel,
  LABEL_COLORS,
  recolorCustomLabel,
  removeLabelFromChat,
  renameCustomLabel,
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

/** Makes labels, and shows each once the backend has it. Like the two below it throws when that fails. */
export function useAddLabel(me: string) {
  const withId = useNewId();
  return (name: string, color = nextColor()) =>
    withId([name, color], async (id): Promise<CustomLabel> => {
      const label = { id, name, color, position: peekChatExtras().labels.length };
      await unwrap(createCustomLabel(me, label));
      // The list of now: others may have come into it while the backend was asked, this one among them.
      setLabelsLocal([...peekChatExtras().labels.filter((other) => other.id !== id), label]);
      return label;
    });
}

export async function changeLabel(label: CustomLabel, name: string, color: string): Promise<void> {
  await Promise.all([
    label.name !== name && unwrap(renameCustomLabel(label.id, name)),
    label.color !== color && unwrap(recolorCustomLabel(label.id, color)),
  ]);
  setLabelsLocal(
    peekChatExtras().labels.map((other) => (other.id === label.id ? { ...other, name, color } : other)),
  );
}

export async function removeLabel(id: string): Promise<void> {
  await unwrap(deleteCustomLabel(id));
  setLabelsLocal(peekChatExtras().labels.filter((label) => label.id !== id));
}

/** Puts a label on a chat or takes it off: on the phone at once, and back when the backend refuses. */
export async function tagChat(me: string, chat: string, label: string, on: boolean): Promise<string | null> {
  setLinkLocal(chat, label, on);
  const { error } = await (on ? addLabelToChat(me, label, chat) : removeLabelFromChat(label, chat));
  if (!error) return null;
  setLinkLocal(chat, label, !on);
  return friendlyError(error.message);
}
