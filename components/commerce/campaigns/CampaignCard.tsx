/*
 * Shows one campaign as a card in a list: its cover, category, title, organizer and how far it has
 * come. Everything is worked out from the row passed in, with no loading or state of its own, and
 * a press opens the campaign's page.
 */
import { router } from 'expo-router';
import { StyleSheet, Text } from 'react-native';
import {
  campaignEnded,
  campaignProgress,
  campaignTimeLeft,
  percentFunded,
} from '@/components/commerce/campaigns/campaignFacts';
import { layout } from '@/components/commerce/layout';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { Words } from '@/components/ui/display/Words';
import { Picture } from '@/components/ui/pictures/Picture';
import { coins, countOf } from '@/lib/text/amounts';
import type { CampaignRow } from '@/queries/commerce/campaigns';

export function CampaignCard({ campaign, organizer }: { campaign: CampaignRow; organizer?: string }) {
  const { id, title, category, is_published } = campaign;
  // The end is tested first, so a campaign that is both over and unpublished reads "Ended". One
  // that is running and published gets no tag.
  const tag = campaignEnded(campaign) ? 'Ended' : is_published ? null : 'Hidden';
  // The time left may be missing, so the parts are filtered before they are joined; otherwise a
  // lone backer count would be followed by a stray dot.
  const state = [countOf(campaign.backer_count, 'backer'), campaignTimeLeft(campaign)];
  const cover = (
    <>
      <Picture url={campaign.cover_url} alt="" icon="heart" iconSize={44} style={layout.wide} />
      {tag && <Pill label={tag} tone="muted" style={layout.corner} />}
    </>
  );
  // The card's label puts title and percentage into one phrase, such as "New roof, 40 percent
  // funded", because the bar shows progress only as a picture.
  return (
    <Card
      label={`${title}, ${percentFunded(campaign)} percent funded`}
      onPress={() => router.push(`/campaigns/${id}`)}
      cover={cover}
      style={layout.cell}
    >
      {!!category && (
        <Words kind="caption" tone="accent">
          {category.toUpperCase()}
        </Words>
      )}
      <Words kind="title" numberOfLines={2}>
        {title}
      </Words>
      {!!organizer && (
        <Words kind="muted" numberOfLines={1}>
          by {organizer}
        </Words>
      )}
      <ProgressBar value={campaignProgress(campaign)} />
      <Line wrap style={styles.figures}>
        <Words>
          <Text style={styles.raised}>{coins(campaign.raised_amount)}</Text> of{' '}
          {campaign.goal_amount.toLocaleString()}
        </Words>
        <Words kind="caption">{state.filter(Boolean).join(' · ')}</Words>
      </Line>
    </Card>
  );
}

const styles = StyleSheet.create({
  figures: { justifyContent: 'space-between' },
  raised: { fontWeight: '700' },
});
