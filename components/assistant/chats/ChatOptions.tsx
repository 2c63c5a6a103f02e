/*
 * Draws the header of an open chat and carries out what its menu offers. A menu entry either opens
 * one of the two text prompts through the `editor` state, or starts its work directly. Each change
 * is saved first, and only a truthy result from `write` hands the new value up through
 * `onChanged`, so the parent's copy of the chat follows what was stored. Deleting reports no
 * change and leaves the screen instead.
 */
import { useState } from 'react';
import { useActionSheet } from '@/components/ui/ActionSheet';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { toast } from '@/components/ui/Toast';
import { leave } from '@/lib/navigation/leave';
import {
  type AiConversationRow,
  deleteAiConversation,
  pinAiConversation,
  renameAiConversation,
  setAiConversationInstructions,
} from '@/queries/assistant/chats';
import { confirmDeleteChat, openAiSettings, pinEntry, RENAMING } from './shared';

/** The header of an open chat, its menu, and the editors that it leads to. */
export function ChatOptions(props: {
  chat: AiConversationRow;
  onChanged: (values: Partial<AiConversationRow>) => void;
}) {
  const { chat, onChanged } = props;
  const menu = useActionSheet();
  const { write } = useWrite();
  // One state serves both prompts, so they can't be open together; null means that neither is.
  const [editor, setEditor] = useState<'name' | 'instructions' | null>(null);
  const close = () => setEditor(null);
  // A title of null and one of only spaces both end as the default: "  " trims to "", which `||`
  // replaces.
  const title = chat.title?.trim() || 'Vantiro AI';

  async function rename(text: string) {
    // A failed save returns before `close`, so the prompt stays open.
    if (!(await write('Could not save', () => renameAiConversation(chat.id, text)))) return;
    onChanged({ title: text || null });
    close();
  }

  async function instruct(text: string) {
    if (!(await write('Could not save', () => setAiConversationInstructions(chat.id, text)))) return;
    onChanged({ system_prompt: text || null });
    close();
    toast(text ? 'Vantiro AI will follow these in this chat' : 'Instructions removed', 'success');
  }

  async function pin() {
    // Worked out once, before the wait, so that the saved value and the reported one agree even if
    // `chat` changes meanwhile.
    const pinned = !chat.pinned;
    if (await write('Could not update', () => pinAiConversation(chat.id, pinned))) onChanged({ pinned });
  }

  async function remove() {
    // The order counts: without a yes nothing is deleted, and without a successful delete the
    // screen stays.
    if ((await confirmDeleteChat()) && (await write('Could not delete', () => deleteAiConversation(chat.id))))
      leave('/assistant');
  }

  const showMenu = () =>
    menu.show({
      title,
      actions: [
        { label: 'Rename', icon: 'create-outline', onPress: () => setEditor('name') },
        {
          label: chat.system_prompt ? 'Edit instructions for this chat' : 'Add instructions for this chat',
          icon: 'document-text-outline',
          onPress: () => setEditor('instructions'),
        },
        { ...pinEntry(chat.pinned), onPress: pin },
        { label: 'AI settings', icon: 'settings-outline', onPress: openAiSettings },
        { label: 'Delete chat', icon: 'trash-outline', destructive: true, onPress: remove },
      ],
    });

  return (
    <>
      <ToolHeader
        title={title}
        action={{ icon: 'ellipsis-vertical', label: 'Chat options', onPress: showMenu }}
      />
      <TextPromptModal
        {...RENAMING}
        visible={editor === 'name'}
        initialValue={chat.title ?? ''}
        onSubmit={rename}
        onClose={close}
      />
      <TextPromptModal
        visible={editor === 'instructions'}
        title="Instructions for this chat"
        message='For example: "Answer like a fitness coach" or "Reply in Shona".'
        placeholder="How should Vantiro AI answer here?"
        multiline
        optional
        maxLength={1000}
        initialValue={chat.system_prompt ?? ''}
        onSubmit={instruct}
        onClose={close}
      />
    </>
  );
}
