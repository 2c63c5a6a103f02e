/*
 * Loads the signed-in user's account and lets them edit it in one long form. `OwnProfileScreen`
 * waits for `loadAccount`, then mounts `ProfileEditor`, which copies the profile into a form of
 * plain texts. The fields send patches to that form, and `save` turns it back into three parts
 * that are written by different calls. Cover, photos and highlights stand outside this path: they
 * store their changes themselves, whether or not the form is saved.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ProfileGallery } from '@/components/people/gallery/ProfileGallery';
import { Button } from '@/components/ui/Button';
import { Pill } from '@/components/ui/display/Pill';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoadOnce } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField, type TextFieldProps } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { usePageTips } from '@/lib/tips/pageTips';
import { getCurrentUser, useMyUserId } from '@/lib/user/session';
import { getOwnProfile, type OwnProfile, updateExtendedProfile, upsertProfile } from '@/queries/people/users';
import { signOut } from '@/services/account/account';
import { savePrefs } from '@/services/settings/prefsSync';
import { OwnHero } from './OwnHero';
import { OwnHighlights } from './OwnHighlights';
import { ProfilePhotos } from './ProfilePhotos';
import { edited, fromForm, lacksCountry, type ProfileForm, toForm } from './profileForm';
import { StatusFields } from './StatusFields';
import { StreakCard } from './StreakCard';
import { UsernameField } from './UsernameField';

/**
 * What has to be read before the editor can open. The email comes from the session's user and is
 * merely displayed; `profile` fills the form.
 */
interface Account {
  me: string;
  email: string;
  profile: OwnProfile;
}

/**
 * Runs both reads at the same time. A missing profile makes the whole result null, so that no
 * editor is built on blanks which a save would then write over the real values. A missing email is
 * harmless and becomes an empty text.
 */
async function loadAccount(me: string): Promise<Account | null> {
  const [{ data }, profile] = await Promise.all([getCurrentUser(), getOwnProfile(me)]);
  return profile && { me, email: data.user?.email ?? '', profile };
}

/** My own profile, as I want others to see it. There is no form until all that it would save is read. */
export function OwnProfileScreen() {
  const me = useMyUserId() ?? '';
  // The editor copies the profile into its state when it mounts, so a fresher profile arriving
  // later would not reach the fields.
  const account = useLoadOnce(['own-profile', me], () => loadAccount(me));
  usePageTips('profile');
  return (
    <Screen scroll padded={false}>
      <Loaded load={account} failure="Could not load your profile">
        {(loaded) => <ProfileEditor {...loaded} />}
      </Loaded>
    </Screen>
  );
}

async function askSignOut() {
  if (await confirmDestructive('Sign out', 'Are you sure you want to sign out?', 'Sign out')) await signOut();
}

/** The backend's refusal, in words for people where it is about the username. */
function refusalOf({ code, message }: { code?: string; message: string }): string {
  // Refusals that don't mention the username are passed on in the backend's words, or as 'Save
  // failed' when there are none. Among those that do, `23505` is told as a taken name and any
  // other code as a malformed one.
  if (!message.includes('username')) return message || 'Save failed';
  return code === '23505'
    ? 'That username is already taken'
    : 'Usernames have 3–30 letters, numbers, dots, hyphens, or underscores';
}

/**
 * Spread after the other options of the two list fields. Its 1000 replaces the 200 that `field`
 * gives by default, as a whole list is typed into one text.
 */
const LIST = { autoCapitalize: 'none', maxLength: 1000 } as const;

/**
 * Holds two copies of the form: `form` is what is typed now, `stored` is what was last sent with
 * success as the basic part. Their difference decides which status values `save` sends.
 */
function ProfileEditor({ me, email, profile }: Account) {
  const router = useRouter();
  // Passed as a function, so the profile is converted on the first render and not on each
  // keystroke.
  const [form, setForm] = useState(() => toForm(profile));
  // Starts as the very same form, so an untouched status yields no changes. It also tells
  // `UsernameField` which name is in force, which the typed one can't.
  const [stored, setStored] = useState(form);
  const { write, busy } = useWrite();
  // Merges into the form as it is when the patch arrives, not as it was when the handler was made.
  // An avatar upload can end long after it began, and text typed meanwhile must survive it.
  const set = (patch: Partial<ProfileForm>) => setForm((now) => ({ ...now, ...patch }));
  // Builds the props of a text field bound to one key of the form. `more` is spread last and
  // therefore wins: `display_name` gets its own limit of 60 instead of 200.
  const field = (name: keyof ProfileForm, more: TextFieldProps): TextFieldProps => ({
    value: form[name],
    maxLength: 200,
    // The computed key makes a patch with this one field, so the others keep their text.
    onChangeText: (text) => set({ [name]: text }),
    ...more,
  });
  const views = profile.profile_views_count;

  /** Saves one part after the other, and answers with the first thing that went wrong. */
  async function save(): Promise<{ error: string | null }> {
    const { basic, status, more } = fromForm(form);
    // Goes first and alone because the username can be refused. In that case nothing of the status
    // or the extended profile has been sent yet.
    const saved = await upsertProfile(me, basic);
    if (saved.error) return { error: refusalOf(saved.error) };
    setStored(form);
    // `stored` is still the value from the render in which this save began, despite the
    // `setStored` above. With 'Lunch' stored and 'Driving' typed, `savePrefs` therefore gets `{
    // status_text: 'Driving' }` and no untouched status value.
    const [told, added] = await Promise.all([
      savePrefs(edited(status, fromForm(stored).status)),
      updateExtendedProfile(me, more),
    ]);
    // The first call gives its error as a text, the second as an object with a message. If both
    // fail, the one about the status is told.
    return { error: told.error ?? added.error?.message ?? null };
  }

  // The inbox is notified and success is told after `save` has come back without an error.
  // Otherwise `write` hands the message to `tell`, and the typed text stays in the form.
  async function handleSave() {
    const tell = (message: string) => toast(message, 'error');
    if (!(await write(tell, save))) return;
    inboxChanged();
    toast('Profile updated', 'success');
  }

  // `onMain` has to patch the form although the new main photo is already stored: `avatar_url`
  // goes out with every save, so an outdated one in the form would be written back.
  return (
    <>
      <OwnHero me={me} email={email} cover={profile.cover_url} form={form} onChange={set} />
      <View style={styles.links}>
        <StreakCard me={me} />
        <Section>
          <Row icon="qr-code-outline" title="My QR code" onPress={() => router.push('/(app)/my-qr')} />
          <Row
            icon="shield-checkmark-outline"
            title="Privacy & status settings"
            onPress={() => router.push('/(app)/settings')}
          />
        </Section>
      </View>
      <View style={styles.form}>
        <UsernameField
          value={form.username}
          onChange={(username) => set({ username })}
          me={me}
          own={stored.username}
        />
        {views > 0 && <Pill icon="eye-outline" label={countOf(views, 'profile view')} />}
        <TextField
          {...field('display_name', { label: 'Display name', placeholder: 'Your name', maxLength: 60 })}
        />
        <StatusFields form={form} onChange={set} />
        <TextField
          {...field('bio', {
            label: 'Bio',
            placeholder: 'A little about you…',
            multiline: true,
            maxLength: 5000,
          })}
        />
        <TextField
          {...field('phone', {
            label: 'Phone (for contact discovery)',
            placeholder: '+1 555 123 4567',
            keyboardType: 'phone-pad',
            autoComplete: 'tel',
            error: lacksCountry(form.phone)
              ? 'Start with + and your country code, or friends won’t find you.'
              : undefined,
            hint: 'Add your number so friends who have it can find you. Only used for matching — never shown publicly.',
          })}
        />
        <ProfilePhotos me={me} avatar={form.avatar_url} onMain={(avatar_url) => set({ avatar_url })} />
        <ProfileGallery userId={me} isOwner variant="form" />
        <OwnHighlights me={me} />
        <TextField
          {...field('pronouns', {
            label: 'Pronouns',
            placeholder: 'they/them, she/her, he/him…',
            autoCapitalize: 'none',
          })}
        />
        <TextField
          {...field('birthday', { label: 'Birthday', placeholder: 'YYYY-MM-DD', autoCapitalize: 'none' })}
        />
        <Pair
          left={field('location_city', { label: 'Location', placeholder: 'City' })}
          right={field('location_country', {
            label: ' ',
            placeholder: 'Country',
            accessibilityLabel: 'Country',
          })}
        />
        <TextField
          {...field('website', {
            label: 'Website',
            placeholder: 'https://…',
            autoCapitalize: 'none',
            keyboardType: 'url',
          })}
        />
        <TextField
          {...field('occupation', { label: 'Occupation', placeholder: 'Designer, plumber, founder…' })}
        />
        <Pair
          left={field('company', { label: 'Company', placeholder: 'Where you work' })}
          right={field('school', { label: 'School', placeholder: 'Alma mater' })}
        />
        <TextField
          {...field('interests', { label: 'Interests', placeholder: 'comma, separated, list', ...LIST })}
        />
        <TextField
          {...field('languages_spoken', {
            label: 'Languages spoken',
            placeholder: 'English, Shona, French',
            ...LIST,
          })}
        />
        <Pair
          left={field('zodiac_sign', {
            label: 'Zodiac sign',
            placeholder: 'Optional',
            autoCapitalize: 'none',
          })}
          right={field('relationship_status', { label: 'Relationship', placeholder: 'Optional' })}
        />
        <Button label={busy ? 'Saving…' : 'Save profile'} disabled={busy} onPress={handleSave} />
        <Section>
          <Row icon="log-out-outline" title="Sign out" destructive onPress={askSignOut} />
        </Section>
      </View>
    </>
  );
}

/** Two short fields side by side. */
const Pair = ({ left, right }: { left: TextFieldProps; right: TextFieldProps }) => (
  <View style={styles.pair}>
    <TextField {...left} style={styles.half} />
    <TextField {...right} style={styles.half} />
  </View>
);

/**
 * `half` gives both fields of a `Pair` an equal share of the row, whatever their text.
 */
const styles = StyleSheet.create({
  links: { paddingHorizontal: space.l, paddingBottom: space.l },
  form: { paddingHorizontal: space.l, gap: space.l },
  pair: { flexDirection: 'row', gap: space.m },
  half: { flex: 1 },
});
