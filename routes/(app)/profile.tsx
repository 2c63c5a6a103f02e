import { OwnProfileScreen } from '@/components/profile/OwnProfileScreen';

export default function ProfileRoute() {
  return <OwnProfileScreen />;
}
