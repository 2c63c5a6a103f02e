/*
 * Fills ProfileHero with one person's cover, name, badges and picture. The photos are gathered
 * into a single list: its first entry becomes the avatar, and the whole of it goes to openPhotos
 * when the picture is pressed. Without photos the picture is drawn plain, since there is nothing
 * to open.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { BoostedPill } from '@/components/commerce/boosts/BoostedPill';
import { Avatar } from '@/components/ui/Avatar';
import { VerifiedBadge } from '@/components/ui/Badges';
import { radius, space, theme, type } from '@/lib/look/theme';
import { isActiveNow, nameOfPerson, type Person } from './loadPerson';
import { ProfileHero, pictureRing } from './ProfileHero';
import { openPhotos } from './personLinks';

export function PersonHero({ person }: { person: Person }) {
  const { profile, boosted } = person;
  const name = nameOfPerson(person);
  // The avatar goes last and the Set drops repeats, so it adds an entry only when the photos lack
  // it: photos a and b with avatar b stay a, b, while avatar c makes a, b, c. A missing avatar
  // becomes an empty string, which the filter removes.
  const photos = [...new Set([...person.photos, profile.avatar_url ?? ''])].filter(Boolean);
  const picture = (
    <View style={pictureRing}>
      <Avatar url={photos[0]} name={name} size={84} />
    </View>
  );
  return (
    <ProfileHero
      cover={profile.cover_url}
      name={name}
      badge={
        <>
          {profile.verified && <VerifiedBadge size={18} />}
          {boosted && <BoostedPill />}
          {isActiveNow(profile.last_seen) && (
            <View style={styles.active}>
              <View style={styles.dot} />
              <Text style={styles.activeText}>Active</Text>
            </View>
          )}
        </>
      }
      lines={[profile.username && `@${profile.username}`, profile.status_text]}
      picture={
        photos.length ? (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={`${name}'s profile photos`}
            onPress={() => openPhotos(photos)}
          >
            {picture}
          </Pressable>
        ) : (
          picture
        )
      }
    />
  );
}

const styles = StyleSheet.create({
  active: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.s,
    paddingVertical: 2,
    borderRadius: radius.full,
    backgroundColor: 'rgba(0,0,0,0.4)',
  },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: theme.online },
  activeText: { ...type.caption, fontWeight: '600', color: theme.white },
});
