import { useRouter } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ProfilePhotos } from '@/components/people/profile/ProfilePhotos';
import { Button } from '@/components/ui/Button';
import { LoadView } from '@/components/ui/LoadView';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { TextField, type TextFieldProps } from '@/components/ui/TextField';
import { toast } from '@/components/ui/Toast';
import { useBusy } from '@/components/ui/useBusy';
import { inboxChanged } from '@/lib/chat/chatEvents';
import { showAlert } from '@/lib/feedback/alerts';
import { space } from '@/lib/look/theme';
import { usePageTips } from '@/lib/tips/pageTips';
import { getCurrentUser } from '@/lib/user/session';
import { getOwnProfile, type OwnProfile, updateExtendedProfile, upsertProfile } from '@/queries/people/users';
import { signOut } from '@/services/account/account';
import { savePrefs } from '@/services/settings/prefsSync';
import { OwnHero } from './OwnHero';
import { fromForm, type ProfileForm, toForm } from './profileForm';
import { StatusFields } from './StatusFields';
import { UsernameField } from './UsernameField';

interface Account {
  me: string;
  email: string;
  profile: OwnProfile;
}

/** My own profile, as I want others to see it. */
export function OwnProfileScreen() {
  const [account, setAccount] = useState<Account | null | undefined>();
  usePageTips('profile');

  const load = useCallback(async () => {
    setAccount(undefined);
    const { data } = await getCurrentUser();
    if (!data.user) return;
    const { id: me, email = '' } = data.user;
    const profile = await getOwnProfile(me).catch(() => null);
    setAccount(profile && { me, email, profile });
  }, []);
  useEffect(() => {
    load();
  }, [load]);

  return (
    <Screen scroll padded={false}>
      <LoadView value={account} failure="Could not load your profile" onRetry={load}>
        {(loaded) => <ProfileEditor {...loaded} />}
      </LoadView>
    </Screen>
  );
}

const askSignOut = () =>
  showAlert('Sign out', 'Are you sure you want to sign out?', [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Sign out', style: 'destructive', onPress: signOut },
  ]);

/** What the backend says about a name that it doesn't take. */
const REFUSALS: Record<string, string> = {
  '23505': 'That username is already taken',
  '23514': 'Usernames have 3–30 letters, numbers, dots, hyphens, or underscores',
};

/** Saves one part after the other; the words for what went wrong, if anything did. */
async function save(me: string, form: ProfileForm): Promise<string | null> {
  const { basic, status, more } = fromForm(form);
  const saved = await upsertProfile(me, basic);
  if (saved.error) return REFUSALS[saved.error.code ?? ''] ?? (saved.error.message || 'Save failed');
  const [told, added] = await Promise.all([savePrefs(status), updateExtendedProfile(me, more)]);
  return told.error ?? added.error?.message ?? null;
}

function ProfileEditor({ me, email, profile }: Account) {
  const router = useRouter();
  const [form, setForm] = useState(() => toForm(profile));
  const [own, setOwn] = useState(profile.username ?? '');
  const [busy, run] = useBusy();
  const set = (patch: Partial<ProfileForm>) => setForm((now) => ({ ...now, ...patch }));
  const field = (name: keyof ProfileForm, more: TextFieldProps): TextFieldProps => ({
    value: form[name],
    onChangeText: (text) => set({ [name]: text }),
    ...more,
  });
  const views = profile.profile_views_count;

  const handleSave = () =>
    run(async () => {
      const failure = await save(me, form);
      if (failure) return toast(failure, 'error');
      setOwn(form.username);
      inboxChanged();
      toast('Profile updated', 'success');
    });

  return (
    <>
      <OwnHero me={me} email={email} cover={profile.cover_url} form={form} onChange={set} />
      <View style={styles.form}>
        <Section
          footer={views ? `${views.toLocaleString()} profile view${views === 1 ? '' : 's'}` : undefined}
        >
          <Row
            icon="qr-code-outline"
            title="My QR code"
            onPress={() => router.push('/(app)/my-qr' as never)}
          />
          <Row
            icon="shield-checkmark-outline"
            title="Privacy & status settings"
            onPress={() => router.push('/(app)/settings' as never)}
          />
        </Section>
        <UsernameField value={form.username} onChange={(username) => set({ username })} me={me} own={own} />
        <TextField
          {...field('display_name', { label: 'Display name', placeholder: 'Your name', maxLength: 60 })}
        />
        <StatusFields form={form} onChange={set} />
        <TextField {...field('bio', { label: 'Bio', placeholder: 'A little about you…', multiline: true })} />
        <TextField
          {...field('phone', {
            label: 'Phone (for contact discovery)',
            placeholder: '+1 555 123 4567',
            keyboardType: 'phone-pad',
            autoComplete: 'tel',
            hint: 'Add your number so friends who have it can find you. Who sees it is up to your privacy settings.',
          })}
        />
        <ProfilePhotos me={me} onMain={(avatar_url) => set({ avatar_url })} />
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
        <TextField {...field('interests', { label: 'Interests', placeholder: 'comma, separated, list' })} />
        <TextField
          {...field('languages_spoken', { label: 'Languages spoken', placeholder: 'English, Shona, French' })}
        />
        <Pair
          left={field('zodiac_sign', { label: 'Zodiac sign', placeholder: 'Optional' })}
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

const styles = StyleSheet.create({
  form: { paddingHorizontal: space.l, gap: space.l },
  pair: { flexDirection: 'row', gap: space.m },
  half: { flex: 1 },
});
