/*
 * Reads and writes fundraising campaigns, the gifts made to them and the news their organizers
 * post. Campaign reads start from one shared query that fixes the columns and the order, then add
 * their own filter. Plain edits go straight to the tables, while a gift of coins goes through a
 * database function. Closing a campaign is no separate state: it is an ordinary update that sets
 * `ends_at`.
 */
import { changed, created, made, unwrap } from '@/lib/backend/result';
import { serverToLocal } from '@/lib/backend/serverClock';
import { supabase } from '@/lib/backend/supabase';

export interface CampaignFields {
  title: string;
  description: string | null;
  goal_amount: number;
  cover_url: string | null;
  category: string | null;
  /** `null` runs without an end. */
  ends_at: string | null;
}

export interface CampaignRow extends CampaignFields {
  id: string;
  organizer_id: string;
  raised_amount: number;
  backer_count: number;
  is_published: boolean;
  created_at: string;
}

export interface CampaignBackerRow {
  id: string;
  campaign_id: string;
  backer_id: string;
  amount: number;
  message: string | null;
  is_anonymous: boolean;
  created_at: string;
}

export interface CampaignUpdateRow {
  id: string;
  campaign_id: string;
  title: string;
  /** Shown as plain text. */
  body_md: string | null;
  posted_at: string;
}

const CAMPAIGN_COLUMNS =
  'id, organizer_id, title, description, goal_amount, raised_amount, backer_count, cover_url, category, ends_at, is_published, created_at';
const NEWEST = { ascending: false };

/**
 * Builds a new query on each call, since filters added to a Supabase query stay on that object.
 */
const campaigns = () => supabase.from('campaigns').select(CAMPAIGN_COLUMNS).order('created_at', NEWEST);

export const listPublishedCampaigns = (limit = 40): Promise<CampaignRow[]> =>
  unwrap(campaigns().eq('is_published', true).limit(limit));

export const listMyCampaigns = (userId: string): Promise<CampaignRow[]> =>
  unwrap(campaigns().eq('organizer_id', userId));

/** Each once, the one backed last first. */
export async function listBackedCampaigns(userId: string): Promise<CampaignRow[]> {
  // The limit counts gifts, not campaigns. Somebody whose latest 200 gifts all went to three
  // campaigns gets those three and none that they backed earlier.
  const rows = await unwrap(
    supabase
      .from('campaign_backers')
      .select(`campaign_id, created_at, campaigns(${CAMPAIGN_COLUMNS})`)
      .eq('backer_id', userId)
      .order('created_at', NEWEST)
      .limit(200),
  );
  // A gift whose campaign doesn't come back with it is dropped here.
  const backed = rows.flatMap((row) => row.campaigns ?? []);
  // A Map keeps a key at the place where it was first set. Gifts to A, B and A again, newest
  // first, therefore give A, B.
  return [...new Map(backed.map((campaign) => [campaign.id, campaign])).values()];
}

export const getCampaign = (id: string): Promise<CampaignRow | null> =>
  unwrap(campaigns().eq('id', id).maybeSingle());

export const createCampaign = (organizerId: string, fields: CampaignFields, id: string) =>
  created(
    id,
    supabase.from('campaigns').insert({ id, organizer_id: organizerId, is_published: true, ...fields }),
  );

/**
 * Fields that are left out stay as they are, while a `null` is written. An update that matches no
 * row is no error to the database, so the ids are asked back to show whether one was changed.
 */
export const updateCampaign = (id: string, fields: Partial<CampaignFields & { is_published: boolean }>) =>
  changed(supabase.from('campaigns').update(fields).eq('id', id).select('id'));

/** By the earlier of the two clocks, so that the backend and this phone both see it as over. */
export function closeCampaign(id: string) {
  const now = new Date();
  // Reads the phone's time as if it were the server's; the difference is how far the phone runs
  // ahead. Five seconds ahead gives 5000, and the end is set five seconds back. Five seconds
  // behind gives -5000, which becomes 0, because the phone's own time is already past for the
  // server.
  const ahead = Math.max(serverToLocal(now.toISOString()) - now.getTime(), 0);
  return updateCampaign(id, { ends_at: new Date(now.getTime() - ahead).toISOString() });
}

export const deleteCampaign = (id: string) =>
  changed(
    supabase.from('campaigns').delete().eq('id', id).select('id'),
    'Campaigns that have received coins can be closed but not deleted.',
  );

/** A second request with the same `giftId` gives nothing more. */
export const backCampaign = (
  id: string,
  coins: number,
  message: string | null,
  anonymous: boolean,
  giftId: string,
) =>
  supabase.rpc('back_campaign', {
    p_campaign: id,
    p_coins: coins,
    p_message: message ?? undefined,
    p_anonymous: anonymous,
    p_id: giftId,
  });

/** Anonymous gifts come only to their backer and to the organizer. */
export const listBackers = (id: string, limit = 50): Promise<CampaignBackerRow[]> =>
  unwrap(
    supabase
      .from('campaign_backers')
      .select('id, campaign_id, backer_id, amount, message, is_anonymous, created_at')
      .eq('campaign_id', id)
      .order('created_at', NEWEST)
      .limit(limit),
  );

export const listUpdates = (id: string): Promise<CampaignUpdateRow[]> =>
  unwrap(
    supabase
      .from('campaign_updates')
      .select('id, campaign_id, title, body_md, posted_at')
      .eq('campaign_id', id)
      .order('posted_at', NEWEST),
  );

export const postUpdate = (campaignId: string, title: string, body: string | null, id: string) =>
  made(supabase.from('campaign_updates').insert({ id, campaign_id: campaignId, title, body_md: body }));

export const deleteUpdate = (updateId: string) =>
  changed(supabase.from('campaign_updates').delete().eq('id', updateId).select('id'));
