import { within } from '@/lib/async/within';
import { APP_BUILD } from '@/lib/device/appVersion';
import { LEGAL_VERSION } from '@/lib/legal';
import { phoneNotes } from '@/lib/user/notes';
import { readAcceptance, sendAcceptance } from '@/queries/account/terms';

const PATIENCE = 10_000;

const keyOf = (userId: string) => `zelko:terms:${userId}`;
/** Agreed to on this phone, and not yet confirmed by the backend. */
const UNSENT = `${LEGAL_VERSION}:unsent`;

const mark = (userId: string, value: string) => phoneNotes.write(keyOf(userId), value);

async function sendLater(userId: string): Promise<void> {
  const sent = await sendAcceptance(LEGAL_VERSION, APP_BUILD).catch(() => false);
  if (sent) await mark(userId, LEGAL_VERSION);
}

/** Whether the user accepted the documents in force; `null` when nobody can tell. */
export async function termsAccepted(userId: string): Promise<boolean | null> {
  const known = await phoneNotes.read(keyOf(userId));
  if (known === LEGAL_VERSION) return true;
  if (known === UNSENT) {
    sendLater(userId);
    return true;
  }
  const accepted = await within(PATIENCE, readAcceptance(LEGAL_VERSION));
  if (accepted) mark(userId, LEGAL_VERSION);
  return accepted;
}

/** Takes the user's word at once; without a connection the backend hears of it later. */
export async function acceptTerms(userId: string): Promise<void> {
  const sent = await within(PATIENCE, sendAcceptance(LEGAL_VERSION, APP_BUILD));
  await mark(userId, sent ? LEGAL_VERSION : UNSENT);
}
