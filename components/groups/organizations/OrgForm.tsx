/*
 * Shows one sheet for both creating and editing an organisation, with wording that depends on
 * isNew. It keeps no state: each keystroke goes out through onChange and comes back in fields, so
 * the parent decides what the sheet holds when it opens, closes or fails to save.
 */
import { Button } from '@/components/ui/Button';
import { Words } from '@/components/ui/display/Words';
import { FormSheet } from '@/components/ui/FormSheet';
import { TextField } from '@/components/ui/TextField';
import type { OrgFields } from '@/queries/groups/organizations';

/** The name and description of an organisation, new or old. Its owner holds what is typed. */
export function OrgForm(props: {
  isNew?: boolean;
  visible: boolean;
  fields: OrgFields;
  busy: boolean;
  /**
   * Gets a whole new object with the other field copied over, so it can be a state setter as it
   * is.
   */
  onChange: (fields: OrgFields) => void;
  /**
   * Can be pressed only once the name has two characters without its outer spaces. The trimming is
   * just for that check; fields keep the text as typed.
   */
  onSave: () => unknown;
  onClose: () => void;
}) {
  const { isNew, visible, fields, busy, onChange, onSave, onClose } = props;
  return (
    <FormSheet
      visible={visible}
      title={isNew ? 'New organisation' : 'Edit organisation'}
      onClose={onClose}
      footer={
        <Button
          label={isNew ? 'Create' : 'Save'}
          busy={busy}
          busyLabel={isNew ? 'Creating…' : 'Saving…'}
          disabled={fields.name.trim().length < 2}
          onPress={onSave}
        />
      }
    >
      <TextField
        value={fields.name}
        onChangeText={(name) => onChange({ ...fields, name })}
        placeholder={isNew ? 'Name, e.g. Riverside Robotics Club' : 'Name'}
        maxLength={80}
        autoFocus={isNew}
      />
      <TextField
        value={fields.description}
        onChangeText={(description) => onChange({ ...fields, description })}
        placeholder="What is it for? (optional)"
        maxLength={500}
        multiline
      />
      {isNew && <Words kind="muted">You'll be the owner. Invite people from the organisation's page.</Words>}
    </FormSheet>
  );
}
