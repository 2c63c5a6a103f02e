import { Stack, useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { InviteQrModal } from '@/components/groups/invites/InviteQrModal';
import { ReportModal } from '@/components/settings/safety/ReportModal';
import { EmptyState } from '@/components/ui/EmptyState';
import { LoadView } from '@/components/ui/LoadView';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { useLatest } from '@/lib/async/latest';
import { space } from '@/lib/look/theme';
import { GroupHeader } from './GroupHeader';
import { GroupSheets } from './GroupSheets';
import { GroupTiles } from './GroupTiles';
import { askLeave, closePrompt, editDescription } from './groupActions';
import { groupRights } from './groupRights';
import { createGroupStore, GroupProvider, nameOfGroup, useGroup, useGroupStore } from './groupStore';
import { loadGroup } from './loadGroup';

/** A group or channel: who is in it, and for its admins everything that can be set. */
export function GroupInfoScreen({ id, title }: { id: string; title?: string }) {
  const [group] = useState(() => createGroupStore(id, title));
  const [focused, setFocused] = useState(true);
  const requests = useLatest();
  const load = useCallback(() => loadGroup(group, requests.start()), [group, requests]);

  useFocusEffect(
    useCallback(() => {
      setFocused(true);
      load();
      return () => setFocused(false);
    }, [load]),
  );

  return (
    <GroupProvider group={group}>
      <GroupPage reload={load} />
      <GroupSheets reload={load} focused={focused} />
      <GroupDialogs />
    </GroupProvider>
  );
}

function GroupPage({ reload }: { reload: () => Promise<void> }) {
  const store = useGroupStore();
  const group = useGroup((state) => state);
  const { status, category, searching } = group;
  const covered = !!category || searching;
  return (
    <Screen>
      <Stack.Screen options={{ title: nameOfGroup(group) }} />
      <ScrollView aria-hidden={covered} contentContainerStyle={styles.page}>
        {status === 'gone' ? (
          <EmptyState
            icon="people-outline"
            title="You aren't in this group"
            body="It was deleted, or you have left it."
          />
        ) : (
          <>
            <GroupHeader />
            <LoadView
              value={status === 'loaded' || (status === 'failed' ? null : undefined)}
              failure="Could not load this group"
              onRetry={() => {
                store.setState({ status: 'loading' });
                return reload();
              }}
            >
              {() => <GroupDetails />}
            </LoadView>
          </>
        )}
      </ScrollView>
    </Screen>
  );
}

function GroupDetails() {
  const router = useRouter();
  const store = useGroupStore();
  const group = useGroup((state) => state);
  const [reporting, setReporting] = useState(false);
  const { chat, id, me } = group;
  const { isAdmin } = groupRights(group);
  const kind = chat.type === 'channel' ? 'channel' : 'group';
  return (
    <>
      <Section>
        <Row
          title="About"
          subtitle={chat.description ?? (isAdmin ? 'Add a description…' : 'No description')}
          accessibilityLabel={`About: ${chat.description ?? (isAdmin ? 'add a description' : 'no description')}`}
          onPress={isAdmin ? () => editDescription(store) : undefined}
        />
      </Section>
      <GroupTiles />
      <Section>
        <Row
          icon="exit-outline"
          title={kind === 'channel' ? 'Unsubscribe' : 'Leave group'}
          destructive
          onPress={() => askLeave({ group: store, router })}
        />
        <Row icon="flag-outline" title={`Report ${kind}`} destructive onPress={() => setReporting(true)} />
      </Section>
      <ReportModal
        visible={reporting}
        onClose={() => setReporting(false)}
        reporterId={me}
        target={{ conversationId: id }}
        targetLabel={`this ${kind}`}
      />
    </>
  );
}

function GroupDialogs() {
  const store = useGroupStore();
  const group = useGroup((state) => state);
  return (
    <>
      <TextPromptModal
        title=""
        onSubmit={() => {}}
        {...group.prompt}
        visible={!!group.prompt}
        onClose={() => closePrompt(store)}
      />
      <InviteQrModal
        visible={group.showsQr}
        onClose={() => store.setState({ showsQr: false })}
        token={group.inviteToken}
        groupName={nameOfGroup(group)}
      />
    </>
  );
}

const styles = StyleSheet.create({ page: { padding: space.l, paddingBottom: space.xxl } });
