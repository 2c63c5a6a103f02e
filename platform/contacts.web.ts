import type { AddressBookEntry, NewContact, PhoneContact } from './contacts';
import { shareTextFile } from './share';

export type { AddressBookEntry, NewContact, PhoneContact };

interface ContactPicker {
  select(fields: string[], options?: { multiple: boolean }): Promise<{ name?: string[]; tel?: string[] }[]>;
}

/** Some phones' browsers have a picker; it is the permission, too. */
const picker = () => (navigator as { contacts?: ContactPicker }).contacts;

export const hasContacts = (): boolean => !!picker();

export const askForContacts = async (): Promise<boolean> => hasContacts();

/** One contact of the person's choice; `null` when none was chosen. Throws where there is no picker. */
export async function pickContact(): Promise<PhoneContact | null> {
  const contacts = picker();
  if (!contacts) throw new Error('This browser has no contacts.');
  const [contact] = await contacts.select(['name', 'tel']);
  return contact ? { name: contact.name?.[0] || null, phone: contact.tel?.[0] ?? null } : null;
}

/** No browser lists them. */
export const contactsWithPhones = async (_limit: number): Promise<PhoneContact[]> => [];

/** A browser shows its picker, and hands over those who were ticked. */
export async function allContacts(): Promise<AddressBookEntry[]> {
  const chosen = (await picker()?.select(['name', 'tel'], { multiple: true })) ?? [];
  return chosen.map(({ name, tel = [] }) => ({ name: name?.[0] || null, phones: tel }));
}

const escaped = (text: string) => text.replace(/[\\;,]/g, '\\$&').replace(/\r?\n/g, '\\n');

/** Hands over a contact card, which the person's own address book opens. */
export function openNewContact({
  firstName,
  lastName = '',
  note,
  phone,
  website,
}: NewContact): Promise<boolean> {
  const lines = [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `N:${escaped(lastName)};${escaped(firstName)};;;`,
    `FN:${escaped([firstName, lastName].filter(Boolean).join(' '))}`,
    phone && `TEL;TYPE=CELL:${escaped(phone)}`,
    website && `URL:${escaped(website.url)}`,
    note && `NOTE:${escaped(note)}`,
    'END:VCARD',
  ];
  return shareTextFile(`${lines.filter(Boolean).join('\r\n')}\r\n`, {
    name: 'contact.vcf',
    mimeType: 'text/vcard',
  });
}
