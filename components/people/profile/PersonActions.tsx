/*
 * Offers what one can do with another person: message, follow, favourite, like, block and report.
 * The relation changes run through one helper that patches the person through `change` and hands
 * the request to `write`. The buttons therefore redraw from the patched person and keep no on or
 * off state of their own. The visibility of the report dialog is local state.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { ReportModal } from '@/components/settings/safety/ReportModal';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { useWrite } from '@/components/ui/load/useWrite';
import { QuickActions } from '@/components/ui/QuickActions';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { theme, useSurfaceColors } from '@/lib/look/theme';
import { addFavourite, removeFavourite } from '@/queries/inbox/favourites';
import { follow, likeProfile, unfollow, unlikeProfile } from '@/queries/people/follows';
import { blockUser, unblockUser } from '@/queries/settings/safety';
import { type ChangePerson, nameOfPerson, type Person } from './loadPerson';
import { useMessagePerson } from './personLinks';

/**
 * `change` must patch the same person that is passed as `person`, since the labels and the
 * direction of the next toggle are read from it.
 */
interface Props {
  person: Person;
  change: ChangePerson;
}

/**
 * Never goes below zero: taking one from 0 gives 0, while 12 becomes 11 or 13.
 */
const counted = (count: number, up: boolean) => Math.max(0, count + (up ? 1 : -1));

/** Each shows at once, and is taken back when it was refused. */
function useRelations({ person, change }: Props) {
  const { write } = useWrite();
  const { me, profile, social, favourite, blocked } = person;
  const { id } = profile;
  // The request is passed as a function, so nothing is sent until `write` calls it. A given
  // refusal text replaces the message that `write` reports.
  const set = (
    key: string,
    patch: Parameters<ChangePerson>[0],
    work: () => PromiseLike<unknown>,
    refusal?: string,
  ) =>
    write((message) => showAlert('Could not update', refusal ?? message), work, {
      key,
      inTurn: true,
      atOnce: () => change(patch),
    });

  return {
    toggleFollow() {
      // Read once, so that the patch, the request and the refusal text agree on the direction. The
      // patch builds on `now` and not on the drawn person, which keeps a like made in between.
      const on = !social.i_follow;
      return set(
        'follow',
        (now) => ({ social: { ...now.social, i_follow: on, followers: counted(now.social.followers, on) } }),
        () => (on ? follow : unfollow)(me, id),
        on ? 'You can’t follow this person right now.' : undefined,
      );
    },
    toggleLike() {
      const on = !social.i_like;
      return set(
        'like',
        (now) => ({ social: { ...now.social, i_like: on, likes: counted(now.social.likes, on) } }),
        () => (on ? likeProfile : unlikeProfile)(me, id),
      );
    },
    // No count hangs on this one, so the patch is the flag alone and needs nothing from `now`.
    toggleFavourite: () =>
      set(
        'favourite',
        () => ({ favourite: !favourite }),
        () => (favourite ? removeFavourite : addFavourite)(me, id),
      ),
    async toggleBlock() {
      // Unblocking skips the question, because `blocked` is tested first. Blocking waits for the
      // answer, and a no changes and sends nothing.
      if (blocked || (await confirmDestructive('Block user', 'They can no longer message you.', 'Block')))
        await set(
          'block',
          () => ({ blocked: !blocked }),
          () => (blocked ? unblockUser : blockUser)(me, id),
        );
    },
  };
}

/** Writing to somebody, following them, and keeping them close or away. */
export function PersonActions(props: Props) {
  const { me, profile, social, favourite, blocked } = props.person;
  const colors = useSurfaceColors();
  const { message, busy } = useMessagePerson();
  const { toggleFollow, toggleLike, toggleFavourite, toggleBlock } = useRelations(props);
  const [reporting, setReporting] = useState(false);
  // Following wins over being followed: with both set the button says Following, and Follow back
  // appears only while the other person alone follows.
  return (
    <Column gap="s">
      <Line>
        <Button
          icon="chatbubble"
          label="Message"
          busy={busy}
          onPress={() => message(profile)}
          style={styles.half}
        />
        <Button
          kind="secondary"
          icon={social.i_follow ? 'checkmark' : 'person-add-outline'}
          label={social.i_follow ? 'Following' : social.follows_me ? 'Follow back' : 'Follow'}
          onPress={toggleFollow}
          style={styles.half}
        />
      </Line>
      <QuickActions
        actions={[
          {
            key: 'favourite',
            label: 'Favourite',
            icon: favourite ? 'star' : 'star-outline',
            color: favourite ? colors.star : undefined,
            accessibilityLabel: favourite ? 'Remove favourite' : 'Add favourite',
            onPress: toggleFavourite,
          },
          {
            key: 'like',
            label: 'Like',
            icon: social.i_like ? 'heart' : 'heart-outline',
            color: social.i_like ? theme.like : undefined,
            accessibilityLabel: social.i_like ? 'Unlike profile' : 'Like profile',
            onPress: toggleLike,
          },
          {
            key: 'block',
            label: blocked ? 'Unblock' : 'Block',
            icon: blocked ? 'lock-open-outline' : 'ban-outline',
            color: blocked ? undefined : colors.danger,
            onPress: toggleBlock,
          },
          {
            key: 'report',
            label: 'Report',
            icon: 'flag-outline',
            color: colors.danger,
            onPress: () => setReporting(true),
          },
        ]}
      />
      <ReportModal
        visible={reporting}
        onClose={() => setReporting(false)}
        reporterId={me}
        target={{ userId: profile.id }}
        targetLabel={nameOfPerson(props.person)}
      />
    </Column>
  );
}

/**
 * Message and Follow take equal shares of their line.
 */
const styles = StyleSheet.create({ half: { flex: 1 } });
