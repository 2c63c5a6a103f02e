/*
 * Gives an organizer the controls for one campaign: post an update, hide or show it, close it, or
 * delete it. The writes go through useWrite, which yields a truthy result on success; only then
 * does a toast appear. Hiding, closing and posting hand over `load` so the screen reads the
 * campaign again, while deleting leaves the screen instead. Close is offered until the campaign
 * has ended, and Delete only while nothing has been raised.
 */
import { useState } from 'react';
import { campaignEnded } from '@/components/commerce/campaigns/campaignFacts';
import type { CampaignProps } from '@/components/commerce/campaigns/readCampaign';
import { trimmedOrNull } from '@/components/commerce/formText';
import { layout } from '@/components/commerce/layout';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { FormSheet } from '@/components/ui/FormSheet';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { TextField } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { leave } from '@/lib/navigation/leave';
import { closeCampaign, deleteCampaign, postUpdate, updateCampaign } from '@/queries/commerce/campaigns';

export function OrganizerTools({ view, load }: CampaignProps) {
  const { campaign } = view;
  const { id, is_published } = campaign;
  // Each write below passes its own key, so isBusy marks just the button that started it and not
  // its neighbours.
  const { write, isBusy } = useWrite();

  // Sends the opposite of the flag seen at render. The toast tests that same old value, so `true`
  // means it has just been hidden: true is sent as false and the text reads "Hidden".
  async function toggleHidden() {
    const done = await write('Could not update', () => updateCampaign(id, { is_published: !is_published }), {
      key: 'hide',
      reload: load,
    });
    if (done) toast(is_published ? 'Hidden — only you can see it' : 'Visible to everyone again', 'success');
  }

  // Asks first and returns without writing if the answer is no. The reload afterwards brings the
  // new end state, on which the visibility of the Close button depends.
  async function close() {
    if (
      !(await confirmDestructive(
        'Close this campaign?',
        'It stops taking coins now. You keep everything raised so far.',
        'Close',
      ))
    )
      return;
    if (await write('Could not close', () => closeCampaign(id), { key: 'close', reload: load }))
      toast('Campaign closed', 'success');
  }

  async function remove() {
    if (!(await confirmDestructive('Delete this campaign?', 'This can’t be undone.'))) return;
    // A successful delete passes no reload, since the campaign would no longer be there to read.
    // After a failure the view is reloaded, because it may be out of date: coins that have arrived
    // since would take the Delete button away.
    if (!(await write('Could not delete', () => deleteCampaign(id), { key: 'delete' }))) return load.reload();
    toast('Campaign deleted', 'success');
    // Comes last, since the screen it leaves shows a campaign that no longer exists.
    leave('/campaigns');
  }

  return (
    <Column gap="s">
      <PostUpdate view={view} load={load} />
      <Line>
        <Button
          kind="secondary"
          icon={is_published ? 'eye-off-outline' : 'eye-outline'}
          label={is_published ? 'Hide' : 'Show'}
          busy={isBusy('hide')}
          onPress={toggleHidden}
          style={layout.share}
        />
        {!campaignEnded(campaign) && (
          <Button
            kind="secondary"
            icon="stop-circle-outline"
            label="Close"
            busy={isBusy('close')}
            onPress={close}
            style={layout.share}
          />
        )}
      </Line>
      {campaign.raised_amount === 0 && (
        <Button
          kind="danger"
          icon="trash-outline"
          label="Delete campaign"
          busy={isBusy('delete')}
          onPress={remove}
        />
      )}
    </Column>
  );
}

/**
 * Keeps its own useWrite, so posting does not mark the buttons of OrganizerTools as busy. The
 * draft lives here and not in the sheet, so closing the sheet without posting keeps the text for
 * the next opening.
 */
function PostUpdate({ view: { campaign }, load }: CampaignProps) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [isOpen, setOpen] = useState(false);
  const [headline, setHeadline] = useState('');
  const [body, setBody] = useState('');

  async function post() {
    // withId gets the raw texts next to the callback and supplies the id for the new update. What
    // is stored is the trimmed headline and the body after trimmedOrNull, as the body is optional.
    const store = () =>
      withId([headline, body], (id) => postUpdate(campaign.id, headline.trim(), trimmedOrNull(body), id));
    // On failure this returns before the resets, so the sheet stays open with the text in place
    // for another try.
    if (!(await write('Could not post the update', store, { reload: load }))) return;
    setOpen(false);
    setHeadline('');
    setBody('');
    toast('Update posted', 'success');
  }

  return (
    <>
      <Button
        kind="secondary"
        icon="megaphone-outline"
        label="Post an update"
        onPress={() => setOpen(true)}
      />
      <FormSheet
        visible={isOpen}
        title="Post an update"
        onClose={() => setOpen(false)}
        footer={
          <Button
            icon="megaphone-outline"
            label="Post update"
            disabled={!headline.trim()}
            busy={busy}
            onPress={post}
          />
        }
      >
        <TextField
          autoFocus
          placeholder="Headline"
          maxLength={120}
          value={headline}
          onChangeText={setHeadline}
        />
        <TextField
          multiline
          placeholder="What’s new? (optional)"
          maxLength={5000}
          value={body}
          onChangeText={setBody}
        />
      </FormSheet>
    </>
  );
}
