/*
 * Shows one campaign's page: cover, heading, progress, story, updates and backers. A single load
 * supplies a view that is handed down to every section, so they all describe the same moment, and
 * the sections that write also get the load to bring the view up to date. Whether the viewer is
 * the organizer is settled in that view; it decides who may edit, post and delete, who is offered
 * the button to give, and whose names are shown among the backers.
 */
import { router, Stack } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { BackCampaign } from '@/components/commerce/campaigns/BackCampaign';
import {
  campaignEnded,
  campaignProgress,
  campaignTimeLeft,
  percentFunded,
} from '@/components/commerce/campaigns/campaignFacts';
import { OrganizerTools } from '@/components/commerce/campaigns/OrganizerTools';
import {
  type CampaignProps,
  type CampaignView,
  readCampaign,
} from '@/components/commerce/campaigns/readCampaign';
import { LoadedPage, PageBody } from '@/components/commerce/LoadedPage';
import { layout } from '@/components/commerce/layout';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { copyAppLink } from '@/components/ui/copyAppLink';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { StatTiles } from '@/components/ui/display/StatTiles';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon, HeaderIcons, IconButton } from '@/components/ui/IconButton';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Picture } from '@/components/ui/pictures/Picture';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { coins } from '@/lib/text/amounts';
import { formatCalendarDate, formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { type CampaignBackerRow, deleteUpdate } from '@/queries/commerce/campaigns';

/**
 * Worded for both reasons together, as a visitor isn't told whether the campaign was deleted or
 * merely hidden.
 */
const GONE: EmptyWords = {
  icon: 'heart-dislike-outline',
  title: 'This campaign isn’t available',
  body: 'It was deleted or hidden by the organizer.',
};

export function CampaignScreen({ id }: { id: string }) {
  const me = useMyUserId() ?? '';
  // The viewer's id is in the key because the view depends on who looks: `isMine` and `me` in it
  // would be wrong after a change of account.
  const load = useLoad(['campaign', id, me], () => readCampaign(id, me));
  const copyLink = () => copyAppLink(`/campaigns/${id}`, 'Link copied — paste it in a chat to share');
  // Rendered from the loaded data, so there are no icons while the first load runs or when the
  // campaign is missing. Copying the link is open to everybody; editing shows up only for the
  // organizer.
  const headerRight = () =>
    load.data && (
      <HeaderIcons>
        <HeaderIcon icon="link-outline" label="Copy link" onPress={copyLink} />
        {load.data.isMine && (
          <HeaderIcon
            icon="create-outline"
            label="Edit campaign"
            onPress={() => router.push(`/campaigns/edit?id=${id}`)}
          />
        )}
      </HeaderIcons>
    );

  // The header sits outside the loaded page, so it has a title at once: "Campaign" until the real
  // one is known.
  return (
    <>
      <Stack.Screen options={{ title: load.data?.campaign.title ?? 'Campaign', headerRight }} />
      <LoadedPage load={load} failure="Could not load this campaign" missing={GONE}>
        {(view) => (
          <>
            <Picture
              url={view.campaign.cover_url}
              alt=""
              icon="heart"
              iconSize={56}
              style={[layout.wide, styles.cover]}
            />
            <PageBody>
              <Heading view={view} />
              <Progress view={view} load={load} />
              {view.isMine && <OrganizerTools view={view} load={load} />}
              {!!view.campaign.description && (
                <>
                  <SectionLabel style={layout.heading}>The story</SectionLabel>
                  <Words selectable>{view.campaign.description}</Words>
                </>
              )}
              <Updates view={view} load={load} />
              <Backers view={view} />
            </PageBody>
          </>
        )}
      </LoadedPage>
    </>
  );
}

/**
 * The organizer may be absent from `people`, hence the optional avatar and a name that is made by
 * `personName` rather than read from the profile. Pressing still works then, because it uses the
 * id from the campaign itself.
 */
function Heading({ view: { campaign, people, isMine } }: { view: CampaignView }) {
  const organizer = people[campaign.organizer_id];
  return (
    <Column gap="s">
      {!!campaign.category && (
        <Words kind="caption" tone="accent">
          {campaign.category.toUpperCase()}
        </Words>
      )}
      <Words kind="large">{campaign.title}</Words>
      <Pressable accessibilityRole="button" onPress={() => openPerson(campaign.organizer_id)}>
        <Line>
          <Avatar url={organizer?.avatar_url} name={personName(organizer)} size={28} />
          <Words style={layout.share}>
            Organized by <Text style={styles.strong}>{isMine ? 'you' : personName(organizer)}</Text>
          </Words>
        </Line>
      </Pressable>
      {!campaign.is_published && (
        <Notice tone="warning" icon="eye-off-outline" text="Hidden — only you can see this campaign." />
      )}
    </Column>
  );
}

function Progress({ view, load }: CampaignProps) {
  const { campaign, isMine } = view;
  // Decides several things at once: the wording of the date, the closing line, and whether backing
  // is offered. The button needs a campaign that is still running and a viewer who isn't its
  // organizer.
  const hasEnded = campaignEnded(campaign);
  // Stays null for a campaign without an end. The second tile then says "no end date", below
  // "Open" if there is no time left to tell. With an end the label is "ends" and the date while
  // the campaign runs, and the bare date afterwards.
  const end = campaign.ends_at && formatCalendarDate(new Date(campaign.ends_at), hasEnded);
  return (
    <Card>
      <Column>
        <View>
          <Words kind="large">{coins(campaign.raised_amount)}</Words>
          <Words kind="muted">{`raised of ${coins(campaign.goal_amount)} goal · ${percentFunded(campaign)}%`}</Words>
        </View>
        <ProgressBar value={campaignProgress(campaign)} height={10} />
        <StatTiles
          stats={[
            { value: campaign.backer_count, label: campaign.backer_count === 1 ? 'backer' : 'backers' },
            {
              value: campaignTimeLeft(campaign) ?? 'Open',
              label: end ? (hasEnded ? end : `ends ${end}`) : 'no end date',
            },
          ]}
        />
        {hasEnded ? (
          <Words kind="muted" center>
            This campaign has ended.
          </Words>
        ) : (
          !isMine && <BackCampaign view={view} load={load} />
        )}
      </Column>
    </Card>
  );
}

/**
 * Lists the organizer's posts and lets the organizer delete them one at a time. With no posts the
 * line differs by viewer: the organizer is nudged to post, others just learn that there are none.
 */
function Updates({ view: { updates, isMine }, load }: CampaignProps) {
  const { write } = useWrite();

  async function remove(id: string) {
    // Nothing is written or taken off the screen until the question is answered with yes.
    if (!(await confirmDestructive('Delete this update?'))) return;
    // The update's id as `key` tells the deletion of one post from that of another.
    await write('Could not delete', () => deleteUpdate(id), {
      key: id,
      // Takes the post out of the loaded view without reading the campaign again. It builds a new
      // view and list instead of altering the old ones, and leaves a view that isn't there as it
      // is.
      atOnce: () =>
        load.change(
          (view) => view && { ...view, updates: view.updates.filter((update) => update.id !== id) },
        ),
    });
  }

  return (
    <>
      <SectionLabel style={layout.heading}>Updates</SectionLabel>
      {!updates.length && (
        <Words kind="muted">
          {isMine ? 'Keep your backers posted — tap “Post an update”.' : 'No updates yet.'}
        </Words>
      )}
      {updates.map(({ id, title, body_md, posted_at }) => (
        <Card key={id}>
          <Line>
            <View style={layout.share}>
              <Words kind="title">{title}</Words>
              <Words kind="caption">{formatInboxTime(posted_at)}</Words>
            </View>
            {isMine && (
              <IconButton icon="trash-outline" label="Delete update" size={19} onPress={() => remove(id)} />
            )}
          </Line>
          {!!body_md && <Words>{body_md}</Words>}
        </Card>
      ))}
    </>
  );
}

/**
 * Anonymous gifts can count towards `backer_count` without being in the list, so an empty list
 * doesn't mean that nobody gave.
 */
function Backers({ view }: { view: CampaignView }) {
  // With a count of 3 and no rows to show, inviting the reader to be the first would be wrong, so
  // the text goes by the count. It is used only when the list is empty.
  const nobody = view.campaign.backer_count
    ? 'Everyone who gave so far chose to stay anonymous.'
    : 'Be the first to back this campaign.';
  return (
    <>
      <SectionLabel style={layout.heading}>Backers</SectionLabel>
      {!view.backers.length && <Words kind="muted">{nobody}</Words>}
      {view.backers.map((backing) => (
        <Backing key={backing.id} backing={backing} view={view} />
      ))}
    </>
  );
}

/**
 * One gift in the list. The organizer sees the giver of an anonymous gift, together with a note
 * that others don't; the note appears wherever the gift is marked anonymous.
 */
function Backing({
  backing,
  view: { people, me, isMine },
}: {
  backing: CampaignBackerRow;
  view: CampaignView;
}) {
  // Veiling depends on the viewer as well as on the gift: the same row shows a name to the
  // organizer and "Anonymous" to another visitor.
  const isVeiled = backing.is_anonymous && !isMine;
  // Leaving the person undefined hides the picture along with the name. Looking the person up
  // regardless would put the giver's face beside "Anonymous".
  const backer = isVeiled ? undefined : people[backing.backer_id];
  // The viewer's own gift is tested first, so it reads "You" even when it is anonymous. "Someone"
  // is the fallback for a giver who isn't veiled but has no entry in `people`.
  const name = backing.backer_id === me ? 'You' : personName(backer, isVeiled ? 'Anonymous' : 'Someone');
  return (
    <Line gap="m">
      <Avatar url={backer?.avatar_url} name={name} size={34} />
      <View style={layout.share}>
        <Words>
          <Text style={styles.strong}>{name}</Text>
          {backing.is_anonymous && <Words kind="muted"> · anonymous to others</Words>}
        </Words>
        {!!backing.message && <Words>{backing.message}</Words>}
        <Words kind="caption">{formatInboxTime(backing.created_at)}</Words>
      </View>
      <Words kind="title" tone="accent">
        {backing.amount.toLocaleString()}
      </Words>
    </Line>
  );
}

/**
 * The cap on the height keeps a full-width cover from filling a large window and pushing the
 * heading out of sight.
 */
const styles = StyleSheet.create({
  cover: { maxHeight: 380 },
  strong: { fontWeight: '700' },
});
