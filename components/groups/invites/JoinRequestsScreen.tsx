import { Stack, useFocusEffect, useLocalSearchParams } from 'expo-router';
import { useCallback, useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { EmptyState } from '@/components/ui/EmptyState';
import { IconButton } from '@/components/ui/IconButton';
import { LoadView } from '@/components/ui/LoadView';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { useLatest } from '@/lib/async/latest';
import { showAlert } from '@/lib/feedback/alerts';
import { radius, space, theme } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { getCurrentUser } from '@/lib/user/session';
import { decideJoinRequest, type JoinRequest, listJoinRequests } from '@/queries/groups/joinRequests';

const nameOf = ({ user }: JoinRequest) => personName(user, 'Unknown');

/** People who ask to be let into a group or channel, for its admins to decide. */
export function JoinRequestsScreen() {
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  const loads = useLatest();
  const [requests, setRequests] = useState<JoinRequest[] | null | undefined>();
  const [deciding, setDeciding] = useState<string | null>(null);

  const load = useCallback(async () => {
    const isLatest = loads.start();
    const found = await listJoinRequests(id).catch(() => null);
    if (isLatest()) setRequests(found);
  }, [id, loads]);
  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );

  const decide = async (request: JoinRequest, approve: boolean) => {
    const { data } = await getCurrentUser();
    if (!data.user) return;
    setDeciding(request.id);
    const { error } = await decideJoinRequest(request.id, approve, data.user.id);
    setDeciding(null);
    if (error) showAlert('Error', error.message || 'Could not save your decision.');
    else setRequests((shown) => shown?.filter((other) => other.id !== request.id));
  };

  return (
    <Screen>
      <Stack.Screen options={{ title: title ? `Join requests · ${title}` : 'Join requests' }} />
      <LoadView value={requests} failure="Could not load the requests" onRetry={load}>
        {(waiting) => (
          <FlatList
            data={waiting}
            keyExtractor={(request) => request.id}
            ListEmptyComponent={
              <EmptyState
                icon="people-outline"
                title="No pending requests"
                body="When join-approval is on, new requests show up here for admins to approve or reject."
              />
            }
            renderItem={({ item }) => {
              const name = nameOf(item);
              const asked = `Requested ${formatInboxTime(item.created_at)}`;
              const busy = deciding === item.id;
              return (
                <Row
                  title={name}
                  subtitle={item.user?.username ? `@${item.user.username} · ${asked}` : asked}
                  leading={<Avatar url={item.user?.avatar_url} name={name} size={44} />}
                  accessory={
                    <View style={styles.buttons}>
                      <IconButton
                        icon="close"
                        color={theme.danger}
                        label={`Reject ${name}`}
                        disabled={busy}
                        onPress={() => decide(item, false)}
                        style={[styles.button, styles.reject]}
                      />
                      <IconButton
                        icon="checkmark"
                        color={theme.white}
                        label={`Approve ${name}`}
                        disabled={busy}
                        onPress={() => decide(item, true)}
                        style={[styles.button, styles.approve]}
                      />
                    </View>
                  }
                />
              );
            }}
          />
        )}
      </LoadView>
    </Screen>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: space.m },
  button: {
    width: 38,
    height: 38,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  reject: { backgroundColor: `${theme.danger}1F` },
  approve: { backgroundColor: theme.purple },
});
