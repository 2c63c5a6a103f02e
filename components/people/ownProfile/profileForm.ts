import type { BasicProfile, ExtendedProfile, OwnProfile } from '@/queries/people/users';

const BASIC = ['username', 'display_name', 'bio', 'avatar_url', 'phone'] as const;
const STATUS = ['status_text', 'availability_emoji', 'availability_message'] as const;
const MORE = [
  'pronouns',
  'birthday',
  'location_city',
  'location_country',
  'website',
  'occupation',
  'company',
  'school',
  'zodiac_sign',
  'relationship_status',
] as const;
const LISTS = ['interests', 'languages_spoken'] as const;

const FIELDS = [...BASIC, ...STATUS, ...MORE, ...LISTS];

/** The profile as its owner types it: every field a text. */
export type ProfileForm = Record<(typeof FIELDS)[number], string>;

export const toForm = (profile: OwnProfile): ProfileForm =>
  Object.fromEntries(
    FIELDS.map((field) => {
      const value = profile[field];
      return [field, Array.isArray(value) ? value.join(', ') : (value ?? '')];
    }),
  ) as ProfileForm;

const pick = <Key extends keyof ProfileForm, Value>(
  form: ProfileForm,
  keys: readonly Key[],
  read: (text: string) => Value,
) => Object.fromEntries(keys.map((key) => [key, read(form[key])])) as Record<Key, Value>;

const words = (text: string) =>
  text
    .split(',')
    .map((word) => word.trim())
    .filter(Boolean);

/** The same as it is stored. What is left blank is nothing. */
export function fromForm(form: ProfileForm): {
  basic: { [Field in keyof BasicProfile]: string };
  status: { status_text: string; availability_emoji: string | null; availability_message: string | null };
  more: Partial<ExtendedProfile>;
} {
  const orNull = (text: string) => text.trim() || null;
  return {
    basic: pick(form, BASIC, (text) => text.trim()),
    status: { ...pick(form, STATUS, orNull), status_text: form.status_text.trim() },
    more: { ...pick(form, MORE, orNull), ...pick(form, LISTS, words) },
  };
}

/** Of the values to store, those that were edited here: the settings pages change the status too. */
export const edited = <Values extends object>(now: Values, before: Values) =>
  Object.fromEntries(
    Object.entries(now).filter(([field, value]) => value !== before[field as keyof Values]),
  ) as Partial<Values>;

/** Address books are matched by whole numbers, so one without its country finds nobody. */
export const lacksCountry = (phone: string): boolean => /^[^+]*\d/.test(phone);
