import { type CountryCode, isSupportedCountry, parsePhoneNumberFromString } from 'libphonenumber-js/min';
import type { AddressBookEntry } from '@/platform/contacts';
import type { RegisteredContact } from '@/queries/people/contacts';

export interface InviteCandidate {
  name: string;
  phone: string;
}

/** Where numbers without a country belong: to that of my own number, else to the phone's. */
export function homeCountry(myNumber: string | null, region: string | null): CountryCode | undefined {
  const own = parsePhoneNumberFromString(myNumber ?? '')?.country;
  return own ?? (region && isSupportedCountry(region) ? region : undefined);
}

/** "+" and digits; `null` for what can't be a number. A national one is never guessed to be another country's. */
export function normalizePhone(raw: string | null | undefined, home?: CountryCode): string | null {
  const dialled = (raw ?? '').replace(/[^\d+]/g, '').replace(/(?!^)\+/g, '');
  // Some countries dial out with more than the two zeros.
  const readings = [dialled, dialled.replace(/^00/, '+')].map((text) =>
    parsePhoneNumberFromString(text, home),
  );
  const number =
    readings.find((reading) => reading?.isValid()) ?? readings.findLast((reading) => reading?.isPossible());
  return number?.number ?? null;
}

/** The numbers to ask about, and whom I could invite under the first number of each. */
export function readAddressBook(entries: AddressBookEntry[], home?: CountryCode) {
  const numbers: string[] = [];
  const candidates = new Map<string, InviteCandidate>();
  for (const entry of entries) {
    const valid = entry.phones.flatMap((phone) => normalizePhone(phone, home) ?? []);
    numbers.push(...valid);
    const [phone] = valid;
    const name = entry.name?.trim();
    if (name && phone && !candidates.has(phone)) candidates.set(phone, { name, phone });
  }
  return { numbers, candidates: [...candidates.values()] };
}

export function notYetMembers(
  candidates: InviteCandidate[],
  members: RegisteredContact[],
): InviteCandidate[] {
  const known = new Set(members.map(({ phone }) => phone));
  return candidates.filter(({ phone }) => !known.has(phone));
}
