import { useRouter } from 'expo-router';
import { LegalOverlay } from '@/components/account/legal/LegalOverlay';

/** The documents at an address of their own, for everybody who has the link. */
export default function LegalPage() {
  const router = useRouter();
  return <LegalOverlay slug={null} onClose={() => router.replace('/')} />;
}
