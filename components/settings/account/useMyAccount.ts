import { useLoad } from '@/components/ui/load/useLoad';
import { unwrap } from '@/lib/backend/result';
import { getCurrentUser } from '@/lib/user/session';
import { getProfile } from '@/queries/people/users';

async function readMyAccount() {
  const { user } = (await getCurrentUser()).data;
  return user && { id: user.id, email: user.email ?? '', profile: await unwrap(getProfile(user.id)) };
}

/** Who is signed in, with the address they sign in with. */
export const useMyAccount = () => useLoad(['my-account'], readMyAccount);
