/*
 * Shows the campaign of the route's id, with fresh state for each different id.
 */
import { useLocalSearchParams } from 'expo-router';
import { CampaignScreen } from '@/components/commerce/campaigns/CampaignScreen';

export default function CampaignRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <CampaignScreen key={id} id={id} />;
}
