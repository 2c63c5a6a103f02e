export { AvatarViewerScreen as default } from '@/components/people/profile/AvatarViewerScreen';
