/*
 * Decides between the owner's view of a form and the view for filling it in, and lets the owner
 * share it. The result of useOwnForm steers this: null leads to FormFill, which loads the form in
 * its own way, and data leads to FormOwner with its two tabs. Preview puts the owner in FormFill
 * as well, until the header button there ends it. Sharing sits above the tabs, because the header
 * and both tabs open the same sheet.
 */
import { Stack } from 'expo-router';
import { useState } from 'react';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Notice } from '@/components/ui/display/Notice';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { HeaderIcon, HeaderIcons } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { ChatPicker } from '@/components/ui/pickers/ChatPicker';
import { Screen } from '@/components/ui/Screen';
import { showAlert } from '@/lib/feedback/alerts';
import { useMyUserId } from '@/lib/user/session';
import { copyText } from '@/platform/clipboard';
import { sendText } from '@/queries/chat/messageUser';
import { type FormRow, formLink } from '@/queries/workspace/forms';
import { FORM_NOT_FOUND, FormFill } from './FormFill';
import { FormQuestions } from './FormQuestions';
import { FormResponses } from './FormResponses';
import { isClosed } from './questions';
import { type OwnFormProps, useOwnForm } from './useOwnForm';

/** A form: its owner writes it and reads the responses, everybody else fills it in. */
export function FormScreen({ id }: { id: string }) {
  // Undefined and null differ here. Until there is data, undefined keeps the owner's branch and
  // its loading state, while null switches to filling in. Testing for any falsy value would mount
  // FormFill during each first load.
  const load = useOwnForm(id);
  // Kept here and not in FormOwner, which is unmounted during the preview. For the same reason the
  // owner comes back to the questions tab.
  const [isPreview, setPreview] = useState(false);

  // The reload brings in what changed during the preview, such as new responses.
  function endPreview() {
    setPreview(false);
    load.reload();
  }

  return (
    <Screen>
      {load.data === null || isPreview ? (
        <FormFill formId={id} onEndPreview={isPreview ? endPreview : undefined} />
      ) : (
        <>
          {!load.data && <Stack.Screen options={{ title: 'Form' }} />}
          <Loaded load={load} failure="Could not load the form" missing={FORM_NOT_FOUND}>
            {(own) => <FormOwner own={own} load={load} onPreview={() => setPreview(true)} />}
          </Loaded>
        </>
      )}
    </Screen>
  );
}

/**
 * Holds the chosen tab and the state of the share sheet. The tab labels count the loaded questions
 * and responses, so the second number can be lower than the form's response_count.
 */
function FormOwner({ onPreview, ...props }: OwnFormProps & { onPreview: () => void }) {
  const { form, questions, responses } = props.own;
  const [tab, setTab] = useState<'questions' | 'responses'>('questions');
  const [isSharing, setSharing] = useState(false);
  const share = () => setSharing(true);
  const tools = (
    <HeaderIcons>
      <HeaderIcon icon="eye-outline" label="Preview" onPress={onPreview} />
      <HeaderIcon icon="share-outline" label="Share" onPress={share} />
    </HeaderIcons>
  );
  return (
    <>
      <Stack.Screen options={{ title: form.title, headerRight: () => tools }} />
      <Tabs
        tabs={[
          { key: 'questions', label: `Questions (${questions.length})` },
          { key: 'responses', label: `Responses (${responses.length})` },
        ]}
        value={tab}
        onChange={setTab}
      />
      {tab === 'questions' ? (
        <FormQuestions {...props} onShare={share} />
      ) : (
        <FormResponses {...props} onShare={share} />
      )}
      <ShareSheet form={form} visible={isSharing} onClose={() => setSharing(false)} />
    </>
  );
}

/**
 * Offers the link by chat or by copying. It has to stay rendered while hidden, because the chat
 * picker lives in here too and opens only after the sheet has closed.
 */
function ShareSheet({ form, visible, onClose }: { form: FormRow; visible: boolean; onClose: () => void }) {
  // Expects a signed-in user; the id is used as the sender of the chat message.
  const me = useMyUserId()!;
  const { write } = useWrite();
  const withId = useNewId();
  const [isPicking, setPicking] = useState(false);
  const link = formLink(form.id);

  // Closes the sheet before the picker opens, so that the two are not up together.
  function pickChat() {
    onClose();
    setPicking(true);
  }
  async function sendTo(chat: { id: string; name: string }) {
    const text = `Please fill in my form "${form.title}": ${link}`;
    // The id is asked for with the chat and the text together, so another chat or a changed title
    // makes a different request.
    const send = () => withId([chat.id, text], (id) => sendText(chat.id, me, text, id));
    // On failure the picker stays open, and another try or another chat is one tap away.
    if (!(await write('Could not send it', send))) return;
    setPicking(false);
    showAlert('Sent', `The form link was sent to ${chat.name}.`);
  }
  async function copy() {
    // The sheet also stays open when copying fails, since the advice to select the link needs it
    // on screen.
    if (!(await copyText(link))) return showAlert('Could not copy', 'Select the link and copy it by hand.');
    onClose();
    showAlert('Link copied', 'Anyone on Vantiro with this link can fill in the form.');
  }

  return (
    <>
      <FormSheet visible={visible} title="Share form" onClose={onClose}>
        <Words tone="muted">
          People on Vantiro open the link and fill the form in. Only you see the answers.
        </Words>
        <Card>
          <Words kind="muted" tone="accent" selectable>
            {link}
          </Words>
        </Card>
        {isClosed(form) && (
          <Notice tone="danger" text={'The form is closed. Turn on "Taking answers" so people can answer.'} />
        )}
        <Button label="Send to a chat" icon="paper-plane-outline" onPress={pickChat} />
        <Button label="Copy link" kind="secondary" icon="link-outline" onPress={copy} />
      </FormSheet>
      <ChatPicker
        visible={isPicking}
        title="Send form to…"
        onPick={sendTo}
        onClose={() => setPicking(false)}
      />
    </>
  );
}
