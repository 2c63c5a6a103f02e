/*
 * Loads a person by id and lays out their profile, one section under another, from the single
 * object that loadPerson returns. Until that arrives, or if it fails or comes back null, Loaded
 * stands in for the page. Sections that alter what the person is to me get `change`, which patches
 * the loaded object in place, so the rest of the page redraws from the same data. An effect counts
 * a visit to somebody else's profile.
 */
import { Stack } from 'expo-router';
import { useEffect } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { ProfileCommerce } from '@/components/commerce/ProfileCommerce';
import { NowPlayingBadge } from '@/components/everyday/music/NowPlayingBadge';
import { ProfileGallery } from '@/components/people/gallery/ProfileGallery';
import { Column } from '@/components/ui/display/layout';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { space } from '@/lib/look/theme';
import { getPrefs } from '@/lib/settings/prefs';
import { useMyUserId } from '@/lib/user/session';
import { bumpProfileView } from '@/queries/people/users';
import { AboutPerson } from './AboutPerson';
import { type ChangePerson, loadPerson, nameOfPerson } from './loadPerson';
import { PersonActions } from './PersonActions';
import { PersonCounters } from './PersonCounters';
import { PersonHero } from './PersonHero';
import { PersonRows } from './PersonRows';
import { ProfileGifts } from './ProfileGifts';
import { GroupsInCommon, Highlights } from './personStrips';

/**
 * loadPerson answers null both for a hidden profile and for a deleted account, so the text has to
 * cover both. `as const` keeps the icon a literal name instead of a plain string.
 */
const NOT_AVAILABLE = {
  icon: 'lock-closed-outline',
  title: 'Profile not available',
  body: 'This person only shows their profile to their contacts, or the account no longer exists.',
} as const;

/** Who somebody is, and what I can do with them. */
export function UserProfileScreen({ id }: { id: string }) {
  const me = useMyUserId() ?? '';
  // Both ids are in the key because the answer depends on both: isMe, blocked and favourite differ
  // from one viewer to another.
  const load = useLoad(['person', me, id], () => loadPerson(me, id));
  // The patch gets the person as shown now and returns only the fields that differ, which are laid
  // over the rest. With nothing loaded, `now &&` leaves the value as it is.
  const change: ChangePerson = (patch) => load.change((now) => now && { ...now, ...patch(now) });

  // One view for each visit, however often it is read again.
  const isVisit = load.data?.isMe === false;
  // isVisit stays false while nothing has loaded, for a null answer and on my own profile. A later
  // read or patch leaves it true, so the effect does not run again; a new id does run it.
  useEffect(() => {
    if (isVisit && getPrefs().profile_views_visible) bumpProfileView(id).then();
  }, [isVisit, id]);

  // The title is "Profile" until there is a name to show. The key on the scroll view makes another
  // id start with a fresh page, scrolled to the top and without state left from the last person.
  return (
    <Screen>
      <Stack.Screen options={{ title: load.data ? nameOfPerson(load.data) : 'Profile' }} />
      <Loaded load={load} failure="Could not load this profile" missing={NOT_AVAILABLE}>
        {(person) => (
          <ScrollView key={id}>
            <PersonHero person={person} />
            <View style={styles.page}>
              <PersonCounters person={person} />
              <Column gap="l">
                {!person.isMe && <PersonActions person={person} change={change} />}
                {!person.isMe && <NowPlayingBadge userId={id} />}
                <ProfileCommerce userId={id} isYou={person.isMe} />
              </Column>
              <ProfileGallery
                userId={id}
                isOwner={person.isMe}
                photos={person.photos}
                name={nameOfPerson(person)}
              />
              <GroupsInCommon person={person} />
              <Highlights person={person} />
              <ProfileGifts userId={id} isOwner={person.isMe} />
              <AboutPerson person={person} />
              {!person.isMe && <PersonRows person={person} change={change} />}
            </View>
          </ScrollView>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * Strip pulls itself out by the same space.l to reach the page edges, so the two must change
 * together. PersonHero lies outside this padding and keeps the full width.
 */
const styles = StyleSheet.create({ page: { paddingHorizontal: space.l, paddingBottom: space.xxl } });
