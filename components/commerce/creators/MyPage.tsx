/*
 * Lets a creator manage their page: its text, its figures, its tiers and its subscribers.
 * readMyPage loads it all at once; the subscribers become the list's rows, and the summary and the
 * tiers sit in the header above them. Without a profile there is no header, and the empty state
 * invites the user to set one up. The editors and the tier actions end in a reload of that one
 * load, which refreshes the figures, tiers and rows together.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { PageEditor, TierEditor } from '@/components/commerce/creators/editors';
import { TierCard } from '@/components/commerce/creators/TierCard';
import { subActive, subStatus } from '@/components/commerce/creators/tiers';
import { layout } from '@/components/commerce/layout';
import { openCreator } from '@/components/commerce/navigate';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { StatTiles } from '@/components/ui/display/StatTiles';
import { Words } from '@/components/ui/display/Words';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { Row } from '@/components/ui/Row';
import { Sheet } from '@/components/ui/Sheet';
import { toast } from '@/components/ui/Toast';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { coins } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import {
  type CreatorProfileRow,
  type CreatorTierRow,
  getCreatorProfile,
  listMySubscribers,
  listTiers,
  removeTier,
  reopenTier,
} from '@/queries/commerce/creators';
import { getUsersByIds } from '@/queries/people/people';

/**
 * The `true` is what sets this apart from the public page's call to listTiers: closed tiers are
 * needed here, both for their own section and to name the tier of a subscriber who is still on
 * one.
 */
async function readMyPage(me: string) {
  const [profile, tiers, subs] = await Promise.all([
    getCreatorProfile(me),
    listTiers(me, true),
    listMySubscribers(me),
  ]);
  const people = await getUsersByIds(subs.map((sub) => sub.subscriber_id));
  return { profile, tiers, subs, people };
}

type MyPageData = Awaited<ReturnType<typeof readMyPage>>;

/** One's own creator page from behind: its figures, its tiers and who pays for them. */
export function MyPage({ me }: { me: string }) {
  const load = useLoad(['my creator page', me], () => readMyPage(me));
  // One sheet serves both first setup and later edits. PageEditor gets `null` as the profile in
  // the first case.
  const [isEditing, setEditing] = useState(false);
  // Undefined until the first load is done, hence the optional chaining wherever it is used.
  const page = load.data;
  const edit = () => setEditing(true);
  const close = () => setEditing(false);

  const becomeOne: EmptyWords = {
    icon: 'sparkles-outline',
    title: 'Become a creator',
    body: 'Offer tiers priced in coins. Subscribers pay each month from their wallet and the coins land in yours.',
    action: 'Set up my page',
    onAction: edit,
  };
  // Stays falsy while there is no profile, which leaves the screen to the empty state. With a
  // profile, `empty` is null instead and the header carries its own "Nobody yet" line, so a
  // creator without subscribers still sees the summary and the tiers.
  const header = page?.profile && (
    <Column style={styles.head}>
      <Summary profile={page.profile} active={page.subs.filter(subActive).length} onEdit={edit} />
      <Tiers me={me} page={page} load={load} />
      <SectionLabel style={layout.heading}>Subscribers</SectionLabel>
      {!page.subs.length && <Words kind="muted">Nobody yet. Share your page from your profile.</Words>}
    </Column>
  );

  return (
    <>
      <LoadedList
        load={load}
        rows={({ subs }) => subs}
        failure="Could not load"
        header={header}
        empty={page?.profile ? null : becomeOne}
        contentContainerStyle={styles.list}
        row={(sub) => {
          const person = page?.people[sub.subscriber_id];
          // Searches open and closed tiers alike. If none matches, the row falls back to the word
          // "Tier" but still shows the price from the subscription itself.
          const tier = page?.tiers.find(({ id }) => id === sub.tier_id);
          return (
            <Row
              leading={<Avatar url={person?.avatar_url} name={personName(person)} size={36} />}
              title={personName(person)}
              subtitle={`${tier?.name ?? 'Tier'} · ${coins(sub.price_coins)} · ${subStatus(sub)}`}
              onPress={() => openPerson(sub.subscriber_id)}
            />
          );
        }}
      />
      <Sheet visible={isEditing} onClose={close}>
        <PageEditor me={me} profile={page?.profile ?? null} onClose={close} onSaved={load.reload} />
      </Sheet>
    </>
  );
}

function Summary({
  profile,
  active,
  onEdit,
}: {
  profile: CreatorProfileRow;
  /**
   * Counts active subscriptions only, so it can be lower than the number of rows in the subscriber
   * list, which is not filtered.
   */
  active: number;
  onEdit: () => void;
}) {
  return (
    <Card
      cover={!!profile.hero_url && <Picture url={profile.hero_url} alt="" style={styles.cover} />}
      footer={
        <>
          <Button kind="secondary" label="Edit page" onPress={onEdit} style={layout.share} />
          <Button
            kind="secondary"
            label="View page"
            onPress={() => openCreator(profile.user_id)}
            style={layout.share}
          />
        </>
      }
    >
      <Words kind={profile.about ? 'body' : 'muted'}>
        {profile.about || 'Add a few words about what you make and what subscribers get.'}
      </Words>
      <StatTiles
        stats={[
          { label: 'active subscribers', value: active },
          { label: 'coins earned', value: profile.total_received },
        ]}
      />
    </Card>
  );
}

/**
 * Splits the tiers into open and closed ones and holds the single sheet in which a tier is added
 * or edited. It owns its editor state, separate from the page editor in MyPage.
 */
function Tiers({
  me,
  page: { tiers, subs },
  load,
}: {
  me: string;
  page: MyPageData;
  load: Load<MyPageData>;
}) {
  const { write, isBusy } = useWrite();
  // Three states in one value: `null` is closed, `{}` is open for a new tier, and `{ tier }` is
  // open on an existing one. The empty object is truthy, so the sheet shows for it too.
  const [editor, setEditor] = useState<{ tier?: CreatorTierRow } | null>(null);
  // archived_at alone decides the section, so a tier is in exactly one of the two lists and moves
  // between them after a reload.
  const open = tiers.filter((tier) => !tier.archived_at);
  const closed = tiers.filter((tier) => tier.archived_at);
  const close = () => setEditor(null);

  // The question spells out what happens to current subscribers, since removing closes the tier to
  // newcomers but does not end running months. The removed tier then turns up under the closed
  // ones, where it can be reopened.
  async function remove({ id, name }: CreatorTierRow) {
    const message =
      'Nobody new can join it. Current subscribers keep it until their month runs out, then it stops renewing.';
    if (!(await confirmDestructive(`Remove “${name}”?`, message, 'Remove'))) return;
    // The tier's id is the key, so only that card's button turns busy while the others stay
    // usable.
    if (await write('Could not remove', () => removeTier(id), { key: id, reload: load }))
      toast('Tier removed', 'success');
  }

  // Needs no question, as it can be undone with Remove. It shares the id as its key with remove,
  // which causes no clash because a tier shows only one of the two buttons at a time.
  async function reopen({ id }: CreatorTierRow) {
    if (await write('Could not reopen', () => reopenTier(id), { key: id, reload: load }))
      toast('Tier open again', 'success');
  }

  return (
    <>
      <SectionLabel
        style={layout.heading}
        right={<Button small kind="link" icon="add" label="Add tier" onPress={() => setEditor({})} />}
      >
        Tiers
      </SectionLabel>
      {!open.length && <Words kind="muted">Add at least one tier so people can subscribe.</Words>}
      {open.map((tier) => (
        <TierCard
          key={tier.id}
          tier={tier}
          badge={`${subs.filter((sub) => sub.tier_id === tier.id && subActive(sub)).length} active`}
        >
          <Button
            small
            kind="secondary"
            label="Edit"
            onPress={() => setEditor({ tier })}
            style={layout.share}
          />
          <Button
            small
            kind="danger"
            label="Remove"
            busy={isBusy(tier.id)}
            onPress={() => remove(tier)}
            style={layout.share}
          />
        </TierCard>
      ))}
      {closed.length > 0 && <SectionLabel style={layout.heading}>Closed tiers</SectionLabel>}
      {closed.map((tier) => (
        <Card
          key={tier.id}
          actions={
            <Button small kind="link" label="Reopen" busy={isBusy(tier.id)} onPress={() => reopen(tier)} />
          }
        >
          <Words kind="title">{tier.name}</Words>
          <Words kind="muted">{coins(tier.monthly_price)} / month · closed to new subscribers</Words>
        </Card>
      ))}
      <Sheet visible={!!editor} onClose={close}>
        <TierEditor me={me} tier={editor?.tier} onClose={close} onSaved={load.reload} />
      </Sheet>
    </>
  );
}

const styles = StyleSheet.create({
  list: { paddingBottom: space.xl },
  head: { padding: space.l, paddingBottom: space.xs },
  cover: { height: 110 },
});
