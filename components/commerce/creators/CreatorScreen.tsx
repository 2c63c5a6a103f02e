/*
 * Switches between the list of creators, the user's own page and the user's subscriptions. The tab
 * state lives in CreatorScreen, and the lists get callbacks to change it, so the empty creator
 * list can lead to one's own page and the empty subscription list back to the creators. Only the
 * chosen tab is mounted, so leaving one discards its local state, such as an open editor.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { MyPage } from '@/components/commerce/creators/MyPage';
import { SubscriptionList } from '@/components/commerce/creators/SubscriptionList';
import { tierSummary } from '@/components/commerce/creators/tiers';
import { openCreator } from '@/components/commerce/navigate';
import { Avatar } from '@/components/ui/Avatar';
import { Card } from '@/components/ui/display/Card';
import { Tabs } from '@/components/ui/display/Tabs';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Picture } from '@/components/ui/pictures/Picture';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { listCreators } from '@/queries/commerce/creators';
import { getUsersByIds } from '@/queries/people/people';

/**
 * The keys double as the Tab type, so the comparisons with `tab` below are checked against this
 * list.
 */
const TABS = [
  { key: 'creators', label: 'Creators' },
  { key: 'mine', label: 'My page' },
  { key: 'subs', label: 'Subscriptions' },
] as const;
type Tab = (typeof TABS)[number]['key'];

/** The home of creator pages: everybody's, one's own, and those that one pays for. */
export function CreatorScreen({ firstTab }: { firstTab?: string }) {
  const me = useMyUserId() ?? '';
  // firstTab is a free string, so only the two known values are let through, and anything else, or
  // nothing, opens the creators. It is read as initial state only: a later change of the prop does
  // not move the tab.
  const [tab, setTab] = useState<Tab>(firstTab === 'mine' || firstTab === 'subs' ? firstTab : 'creators');
  return (
    <Screen>
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      {tab === 'creators' && <CreatorList me={me} onSetUp={() => setTab('mine')} />}
      {tab === 'mine' && <MyPage me={me} />}
      {tab === 'subs' && <SubscriptionList me={me} onBrowse={() => setTab('creators')} />}
    </Screen>
  );
}

/**
 * Looks up all the people in one batch after the creators are known. The user id is copied to the
 * top of each row, as a creator's own id sits inside `profile`. A person who is not found stays
 * undefined, which the row allows for.
 */
async function readCreators() {
  const creators = await listCreators();
  const people = await getUsersByIds(creators.map(({ profile }) => profile.user_id));
  return creators.map((creator) => ({
    ...creator,
    id: creator.profile.user_id,
    person: people[creator.profile.user_id],
  }));
}

function CreatorList({ me, onSetUp }: { me: string; onSetUp: () => void }) {
  // The list is the same for everybody, so the key holds no user id. `me` serves just to title
  // one's own row "You".
  const load = useLoad(['creators'], readCreators);
  return (
    <LoadedList
      spaced
      load={load}
      failure="Could not load"
      empty={{
        icon: 'star-outline',
        title: 'No creator pages yet',
        body: 'Set up yours: add tiers priced in coins and people can subscribe each month.',
        action: 'Set up my page',
        onAction: onSetUp,
      }}
      row={({ id, person, profile, tiers }) => (
        <Card
          padded={false}
          onPress={() => openCreator(id)}
          cover={!!profile.hero_url && <Picture url={profile.hero_url} alt="" style={styles.cover} />}
        >
          <Row
            leading={<Avatar url={person?.avatar_url} name={personName(person)} size={46} />}
            title={id === me ? 'You' : personName(person)}
          >
            {!!profile.about && (
              <Words kind="muted" numberOfLines={2}>
                {profile.about}
              </Words>
            )}
            <Words kind="muted" tone="accent">
              {tierSummary(tiers)}
            </Words>
          </Row>
        </Card>
      )}
    />
  );
}

const styles = StyleSheet.create({ cover: { height: 90 } });
