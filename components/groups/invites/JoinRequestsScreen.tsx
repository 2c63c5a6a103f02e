/*
 * Lists the people waiting to be let into a group and lets an admin approve or reject each of
 * them. The requests and the admin check are loaded together, and a failure of that load goes to
 * `RefusedOr`. A saved decision takes the row out of the list on the spot, while a failed one
 * reads the list again.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { StyleSheet } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, useSurfaceColors } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { decideJoinRequest, type JoinRequest, listJoinRequests } from '@/queries/groups/joinRequests';
import { requireAdmin } from '@/queries/groups/members';
import { RefusedOr } from '../RefusedOr';

/**
 * Runs both at once and returns only the requests; a rejection from `requireAdmin` makes the load
 * fail, so the list is not shown on the strength of the first answer alone.
 */
const readRequests = async (id: string) =>
  (await Promise.all([listJoinRequests(id), requireAdmin(id, 'Only admins see join requests.')]))[0];

/** People who ask to be let into a group or channel, for its admins to decide. */
export function JoinRequestsScreen() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  const me = useMyUserId() ?? '';
  const colors = useSurfaceColors();
  const requests = useLoad(['join-requests', id], () => readRequests(id));
  const { write, isBusy } = useWrite();

  // Both buttons end here and differ only in `approve`. The request id serves as the key of the
  // write, and the row asks `isBusy` with the same id, so both of its buttons are disabled while
  // its decision is being saved and other rows stay usable.
  const decide = async (request: JoinRequest, approve: boolean) => {
    // `||` rather than `??`, so an empty message also gets the fallback text.
    const failure = (message: string) => showAlert('Error', message || 'Could not save your decision.');
    if (await write(failure, () => decideJoinRequest(request.id, approve, me), { key: request.id }))
      requests.change((shown) => shown.filter((other) => other.id !== request.id));
    // Another admin may have decided it meanwhile.
    else requests.reload();
  };

  const row = (request: JoinRequest) => {
    const { user } = request;
    const name = personName(user, 'Unknown');
    const asked = `Requested ${formatInboxTime(request.created_at)}`;
    return (
      <Row
        title={name}
        subtitle={user?.username ? `@${user.username} · ${asked}` : asked}
        leading={<Avatar url={user?.avatar_url} name={name} size={44} />}
        actions={
          <>
            <IconButton
              icon="close"
              color={colors.danger}
              label={`Reject ${name}`}
              disabled={isBusy(request.id)}
              onPress={() => decide(request, false)}
              style={[styles.button, { backgroundColor: colors.dangerTint }]}
            />
            <IconButton
              icon="checkmark"
              color={colors.onButton}
              label={`Approve ${name}`}
              disabled={isBusy(request.id)}
              onPress={() => decide(request, true)}
              style={[styles.button, { backgroundColor: colors.button }]}
            />
          </>
        }
      />
    );
  };

  // The group's title comes from the route and may be absent; the header then does without it.
  return (
    <Screen>
      <Stack.Screen options={{ title: title ? `Join requests · ${title}` : 'Join requests' }} />
      <RefusedOr error={requests.error}>
        <LoadedList
          load={requests}
          failure="Could not load the requests"
          empty={{
            icon: 'people-outline',
            title: 'No pending requests',
            body: 'When join-approval is on, new requests show up here for admins to approve or reject.',
          }}
          row={row}
        />
      </RefusedOr>
    </Screen>
  );
}

/**
 * `radius.full` on equal sides makes the buttons round.
 */
const styles = StyleSheet.create({
  button: {
    width: 38,
    height: 38,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
