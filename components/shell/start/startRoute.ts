/** The sign-in group and the signed-in stack are two halves of the app; these are their doors. */
type StartRoute = '/(app)/' | '/(auth)/onboarding' | '/(auth)/login';

type Position = {
  signedIn: boolean;
  /** This device has finished or skipped the intro. */
  onboarded: boolean;
  /** The router's segments, for instance ["(auth)", "login"]. */
  segments: readonly string[];
};

/** Where a person must be sent from where they are; `null` when they may stay. */
export function startRoute({ signedIn, onboarded, segments }: Position): StartRoute | null {
  const signingIn = segments[0] === '(auth)';
  if (signedIn) return signingIn ? '/(app)/' : null;
  // The legal documents are there for everybody.
  if (segments[0] === 'legal') return null;
  if (!signingIn) return onboarded ? '/(auth)/login' : '/(auth)/onboarding';
  return onboarded && segments[1] === 'onboarding' ? '/(auth)/login' : null;
}
