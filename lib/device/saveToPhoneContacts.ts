import { appLink } from '@/lib/navigation/links';
import { openNewContact } from '@/platform/contacts';

/** Opens the phone's form for a new contact, filled in; false when contacts aren't allowed. */
export async function saveToPhoneContacts(person: {
  name: string;
  phone?: string | null;
  username?: string | null;
  userId?: string | null;
}): Promise<boolean> {
  try {
    const [firstName = '', ...others] = person.name.trim().split(/\s+/);
    return await openNewContact({
      firstName,
      lastName: others.join(' ') || undefined,
      note: person.username ? `@${person.username} on Vantiro` : 'Vantiro',
      phone: person.phone,
      website: person.userId ? { label: 'Vantiro', url: appLink(`/user/${person.userId}`) } : null,
    });
  } catch {
    return false;
  }
}
