export { GroupStatsScreen as default } from '@/components/groups/stats/GroupStatsScreen';
