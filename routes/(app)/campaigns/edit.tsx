/*
 * Opens the campaign editor with or without an id, and mounts it anew when that changes.
 */
import { useLocalSearchParams } from 'expo-router';
import { CampaignEditScreen } from '@/components/commerce/campaigns/CampaignEditScreen';

export default function CampaignEditRoute() {
  const { id } = useLocalSearchParams<{ id?: string }>();
  return <CampaignEditScreen key={id} id={id} />;
}
