export { CampaignsScreen as default } from '@/components/commerce/campaigns/CampaignsScreen';
