import { isResetLink, openResetLink } from '@/lib/account';
import { navigateWhenReady, redirectSystemPath as redirect } from '@/lib/navigation';

/** Called by the router with each link that the system hands to the app. */
export function redirectSystemPath(link: { path: string; initial: boolean }): string | null {
  if (!isResetLink(link.path)) return redirect(link);
  openResetLink(link.path).then((opened) => {
    if (opened) navigateWhenReady('/settings/account?reset=1');
  });
  return link.initial ? '/' : null;
}
