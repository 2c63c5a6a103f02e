/*
 * Asks for a chat's nickname and saves it, starting from the current one. Saving and removing take
 * the same path, with null standing for no nickname. The remaining props go straight to the modal.
 */
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { friendlyError } from '@/lib/backend/friendlyError';
import { showAlert } from '@/lib/feedback/alerts';
import { ALIAS_MAX, setAliasLocal, setChatAlias, useChatExtras } from '@/services/chat/chatExtras';

interface Props {
  visible: boolean;
  me: string;
  conversationId: string;
  /** What the chat is called without a nickname. */
  realName: string;
  message: string;
  onClose: () => void;
}

/** Gives a chat a name that only I see, or takes it away. */
export function NicknamePrompt({ me, conversationId, realName, ...prompt }: Props) {
  const alias = useChatExtras().aliases[conversationId];
  const save = async (text: string | null) => {
    // The server comes first. If it refuses, the local nickname is unchanged and the prompt stays
    // open for another try; otherwise the local copy follows, which the header and menu read, and
    // then the prompt closes.
    const { error } = await setChatAlias(me, conversationId, text);
    if (error) return showAlert('Could not save the nickname', friendlyError(error.message));
    setAliasLocal(conversationId, text);
    prompt.onClose();
  };
  return (
    <TextPromptModal
      {...prompt}
      title="Nickname for this chat"
      initialValue={alias}
      placeholder={realName || 'Nickname'}
      maxLength={ALIAS_MAX}
      clearLabel={alias ? 'Remove' : undefined}
      onSubmit={save}
      onClear={() => save(null)}
    />
  );
}
