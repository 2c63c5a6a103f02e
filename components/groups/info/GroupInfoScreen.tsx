/*
 * Reads a group and shares it with the page, the sheets and the dialogs through one store made for
 * this screen. The answer of the load is copied into the store by an effect, and the parts render
 * from the store, so a change made there shows without another read. Sheets and dialogs stand
 * beside the scrolling page, not in it, and open by fields of the store such as `category`,
 * `searching`, `prompt` and `showsQr`. The load itself only decides between content, failure and a
 * missing group.
 */
import { Stack, useIsFocused } from 'expo-router';
import { useLayoutEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { InviteQrModal } from '@/components/groups/invites/InviteQrModal';
import { ReportModal } from '@/components/settings/safety/ReportModal';
import { Loaded } from '@/components/ui/load/Loaded';
import { useAgain } from '@/components/ui/load/useAgain';
import { type Load, useLoadOnce } from '@/components/ui/load/useLoad';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { space } from '@/lib/look/theme';
import { getGroupInfo } from '@/queries/groups/groupInfo';
import { GroupHeader } from './GroupHeader';
import { GroupSheets } from './GroupSheets';
import { GroupTiles } from './GroupTiles';
import { askLeave, closePrompt, editDescription } from './groupActions';
import { groupRights } from './groupRights';
import { createGroupStore, GroupProvider, nameOfGroup, useGroup, useGroupStore } from './groupStore';

/** A group or channel: who is in it, and for its admins everything that can be set. */
export function GroupInfoScreen({ id, title }: { id: string; title?: string }) {
  // Handed down to the sheets, so that they leave the back button alone while another screen lies
  // above this one.
  const focused = useIsFocused();
  // Each answer counts as new: the store may have moved on since the last one, also where the backend says the same.
  const load = useLoadOnce(['group-info', id], async () => {
    const info = await getGroupInfo(id);
    // A group that isn't there stays null and isn't wrapped. The effect and the page below tell
    // this null from undefined, which means that there is no answer yet.
    return info && { info, readAt: Date.now() };
  });
  // Made in the initialiser and so only once: the store, with all that was changed or opened in
  // it, survives each render of this screen. It gets `load.reload` so that it can ask for a fresh
  // read.
  const [group] = useState(() => createGroupStore(id, title, load.reload));
  useAgain(load.reload);
  // A layout effect, so the store is filled before the screen is painted and no frame shows the
  // loaded page with starting values.
  useLayoutEffect(() => {
    // Fields that the answer doesn't carry are left as they are. If the group turns out to be
    // gone, the sheets and the QR code are closed, as they would otherwise lie over the message
    // that says so.
    if (load.data) group.setState({ ...load.data.info, loaded: true });
    else if (load.data === null) group.setState({ category: null, searching: false, showsQr: false });
  }, [load.data, group]);

  return (
    <GroupProvider group={group}>
      <GroupPage load={load} />
      <GroupSheets focused={focused} />
      <GroupDialogs />
    </GroupProvider>
  );
}

function GroupPage<Answer>({ load }: { load: Load<Answer> }) {
  const group = useGroup((state) => state);
  // True while a sheet covers the page. The page is then hidden from screen readers, and since the
  // sheets lie outside the `ScrollView`, they stay readable.
  const covered = !!group.category || group.searching;
  return (
    <Screen>
      <Stack.Screen options={{ title: nameOfGroup(group) }} />
      <ScrollView aria-hidden={covered} contentContainerStyle={styles.page}>
        {load.data !== null && !load.isMalformed && <GroupHeader />}
        <Loaded
          load={load}
          failure="Could not load this group"
          missing={{
            icon: 'people-outline',
            title: "You aren't in this group",
            body: 'It was deleted, or you have left it.',
          }}
        >
          {() => <GroupDetails />}
        </Loaded>
      </ScrollView>
    </Screen>
  );
}

/**
 * What follows the header once the group is there: description, tiles, and the ways out. The
 * description can be pressed by admins only, and shows them 3 lines where others get 8, as
 * pressing it brings up the text to edit.
 */
function GroupDetails() {
  const store = useGroupStore();
  const group = useGroup((state) => state);
  // Local and not in the store, because the row that opens the report and the dialog are both in
  // here.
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
          subtitleLines={isAdmin ? 3 : 8}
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
          onPress={() => askLeave(store)}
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

/**
 * The text prompt is one dialog for many uses: whoever needs it puts its title, texts and handlers
 * into `prompt`. The empty title and `onSubmit` before the spread satisfy the dialog while
 * `prompt` is null. `visible` and `onClose` come after it, so a prompt can't override them.
 */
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
