import { supabase } from '@/lib/backend/supabase';

// The second factor is an authenticator app. Its factors live at the account service; the phone keeps nothing of them.

export interface MfaFactor {
  id: string;
  friendly_name: string;
  factor_type: 'totp';
  /** "verified" once a code of it was accepted; anything else is a set-up that was never finished. */
  status: string;
}

/** A set-up under way: what the authenticator app needs, as text and as the address of a QR code. */
export interface TotpEnrollment {
  factorId: string;
  secret: string;
  uri: string;
}

export const isVerified = ({ status }: { status: string }) => status === 'verified';

/** `null` when they could not be read: then nobody may say that two-step verification is off. */
export async function getMfaFactors(): Promise<MfaFactor[] | null> {
  const { data, error } = await supabase.auth.mfa.listFactors();
  if (error || !data) return null;
  const factors = new Map([...data.totp, ...data.all].map((factor) => [factor.id, factor]));
  return [...factors.values()].map(({ id, friendly_name = '', status }) => ({
    id,
    friendly_name,
    factor_type: 'totp',
    status,
  }));
}

/** Starts a set-up. Earlier ones that were never finished go first: the service refuses a second factor of one name. */
export async function enrollTotp(
  friendlyName: string,
): Promise<{ data: TotpEnrollment | null; error: { message: string } | null }> {
  for (const factor of (await getMfaFactors()) ?? []) {
    if (!isVerified(factor)) await unenrollFactor(factor.id);
  }
  const { data, error } = await supabase.auth.mfa.enroll({ factorType: 'totp', friendlyName });
  if (error || !data) return { data: null, error: error ?? { message: '' } };
  return { data: { factorId: data.id, secret: data.totp.secret, uri: data.totp.uri }, error: null };
}

/** Proves the factor with a code. The session counts as proven twice from then on. */
export async function challengeAndVerify(
  factorId: string,
  code: string,
): Promise<{ message: string } | null> {
  const { data, error } = await supabase.auth.mfa.challenge({ factorId });
  if (error || !data) return error ?? { message: 'Could not start challenge' };
  return (await supabase.auth.mfa.verify({ factorId, challengeId: data.id, code })).error;
}

/** The same step ends a set-up. */
export const verifyEnrollment = challengeAndVerify;

export const unenrollFactor = (factorId: string) => supabase.auth.mfa.unenroll({ factorId });

/** After the second factor was turned off: a fresh session says that the account asks for none. */
export const enterWithoutFactor = () => supabase.auth.refreshSession();
