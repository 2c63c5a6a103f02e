/*
 * Shows the user's own profile, reading nothing from the address.
 */
import { OwnProfileScreen } from '@/components/people/ownProfile/OwnProfileScreen';

export default function ProfileRoute() {
  return <OwnProfileScreen />;
}
