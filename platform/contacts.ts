import { Contact, ContactField, ContactsSortOrder, requestPermissionsAsync } from 'expo-contacts';

export interface PhoneContact {
  name: string | null;
  phone: string | null;
}

const FIELDS = [ContactField.FULL_NAME, ContactField.PHONES] as const;

const read = (details: {
  fullName?: string | null;
  phones?: { number?: string | null }[];
}): PhoneContact => ({
  name: details.fullName || null,
  phone: details.phones?.find(({ number }) => number)?.number ?? null,
});

/** Whether there is an address book to ask for. */
export const hasContacts = (): boolean => true;

export const askForContacts = async (): Promise<boolean> => (await requestPermissionsAsync()).granted;

/** One contact of the person's choice; `null` when none was chosen. Throws where there is no picker. */
export async function pickContact(): Promise<PhoneContact | null> {
  const contact = await Contact.presentPicker();
  return contact && read(await contact.getDetails(FIELDS));
}

/** Contacts that have a number, by first name. */
export async function contactsWithPhones(limit: number): Promise<PhoneContact[]> {
  const all = await Contact.getAllDetails(FIELDS, { sortOrder: ContactsSortOrder.GivenName });
  return all
    .map(read)
    .filter(({ phone }) => phone)
    .slice(0, limit);
}

export interface AddressBookEntry {
  name: string | null;
  phones: string[];
}

/** Everybody in the address book, with all their numbers. */
export async function allContacts(): Promise<AddressBookEntry[]> {
  const all = await Contact.getAllDetails(FIELDS, { sortOrder: ContactsSortOrder.GivenName });
  return all.map(({ fullName, phones }) => ({
    name: fullName || null,
    phones: (phones ?? []).flatMap(({ number }) => number ?? []),
  }));
}

export interface NewContact {
  firstName: string;
  lastName?: string;
  note?: string;
  phone?: string | null;
  website?: { label: string; url: string } | null;
}

/** Opens the phone's own form; only the person saves. False when it couldn't open. */
export async function openNewContact({
  firstName,
  lastName,
  note,
  phone,
  website,
}: NewContact): Promise<boolean> {
  if (!(await askForContacts())) return false;
  try {
    await Contact.presentCreateForm({
      givenName: firstName,
      familyName: lastName,
      note,
      phones: phone ? [{ label: 'mobile', number: phone }] : undefined,
      urlAddresses: website ? [website] : undefined,
    });
    return true;
  } catch {
    return false;
  }
}
