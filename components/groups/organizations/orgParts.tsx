/*
 * Small pieces for showing organisations: role labels, a logo and the pair of buttons that answers
 * an invitation. An answer goes from the button, through a confirmation if one is given for
 * declining, to respondToOrgInvite and a reload; only a successful one reaches onAnswered.
 */
import { StyleSheet } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { useWrite } from '@/components/ui/load/useWrite';
import { type OrgRow, respondToOrgInvite } from '@/queries/groups/organizations';

const SLATE = '#475569';

export const ROLE_WORDS = { owner: 'Owner', admin: 'Admin', member: 'Member' };

export const OrgLogo = ({ org, size }: { org: OrgRow; size: number }) => (
  <Avatar url={org.logo_url} name={org.name} size={size} color={SLATE} />
);

/** The two answers to an invitation. */
export function AnswerButtons(props: {
  orgId: string;
  /** Runs after a refusal too: the invitation may have been cancelled. */
  reload: () => Promise<unknown>;
  confirmDecline?: () => Promise<boolean>;
  onAnswered: (accepted: boolean) => unknown;
}) {
  const { orgId, reload, confirmDecline, onAnswered } = props;
  const { write, busy, isBusy } = useWrite();
  const answer = async (accept: boolean) => {
    // Accepting skips the confirmation, and so does declining when the caller passes none.
    if (!accept && confirmDecline && !(await confirmDecline())) return;
    const failure = accept ? 'Could not join' : 'Could not decline';
    // finally keeps the outcome of the answer and waits for the reload, so onAnswered comes after
    // both.
    const respond = () => respondToOrgInvite(orgId, accept).finally(reload);
    // The key lets isBusy tell the two answers apart: 'Joining…' shows only for accepting, while
    // busy disables both buttons.
    if (await write(failure, respond, { key: accept ? 'accept' : 'decline' })) onAnswered(accept);
  };
  return (
    <Line grow>
      <Button
        kind="cancel"
        label="Decline"
        disabled={busy}
        onPress={() => answer(false)}
        style={styles.half}
      />
      <Button
        label={isBusy('accept') ? 'Joining…' : 'Accept'}
        disabled={busy}
        onPress={() => answer(true)}
        style={styles.half}
      />
    </Line>
  );
}

const styles = StyleSheet.create({ half: { flex: 1 } });
