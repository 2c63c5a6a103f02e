/*
 * Draws the story rows of the privacy page: a link to the close friends list and a switch for
 * keeping past stories on the profile. The switch has its own query and write instead of going
 * through the page's settings.
 */
import { useRouter } from 'expo-router';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { useMyUserId } from '@/lib/user/session';
import { getShowStoryGallery, setShowStoryGallery } from '@/queries/people/gallery';

/** The switch takes effect at once, without a save. */
export function StorySettings() {
  const router = useRouter();
  const me = useMyUserId() ?? '';
  // Loads only once there is a user id. Until a value arrives the switch shows as on, through `??
  // true` below.
  const gallery = useLoad(['shows-story-gallery', me], () => getShowStoryGallery(me), { enabled: !!me });
  const { write } = useWrite();
  const chooseShowGallery = (on: boolean) =>
    write('Could not save', () => setShowStoryGallery(me, on), {
      inTurn: true,
      // Puts the choice into the loaded data, which is what the switch reads its position from.
      atOnce: () => gallery.change(() => on),
      reload: gallery,
    });
  return (
    <Section title="STORIES">
      <Row
        title="Close friends"
        subtitle="Who sees the stories you share with close friends only"
        onPress={() => router.push('/(app)/close-friends')}
      />
      <Row
        title="Show my past stories on my profile"
        subtitle="Stories with a photo or video stay in your profile's Gallery after they expire, for the same people who could see them. Off: only you see them"
        on={gallery.data ?? true}
        onChange={chooseShowGallery}
      />
    </Section>
  );
}
