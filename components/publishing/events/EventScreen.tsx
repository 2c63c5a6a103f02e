/*
 * Shows one event with its RSVP buttons, its guest lists and, for its creator, a delete button.
 * One read gathers the event, the answers and the people behind them, and the header and the page
 * both draw on that result. My answer is put into the held data before the write is confirmed, and
 * the read then runs again to bring the lists in line. A read that ends without an event raises an
 * alert and leads back to the list of events.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Stack, useLocalSearchParams } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Page, PageLabel } from '@/components/publishing/Page';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { light } from '@/lib/feedback/haptics';
import type { IconName } from '@/lib/look/icons';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';
import {
  deleteEvent,
  getEvent,
  listAttendees,
  type Rsvp,
  setRsvp,
  takesInvites,
} from '@/queries/publishing/events';
import { EventInviteSheet } from './EventInviteSheet';
import { dateLine } from './eventWords';

/**
 * The order here is the order of the buttons. `as const` keeps each `rsvp` and `icon` a literal,
 * so they fit `Rsvp` and `IconName` without a cast.
 */
const RSVP_CHOICES = [
  { rsvp: 'yes', label: 'Going', icon: 'checkmark-circle-outline' },
  { rsvp: 'maybe', label: 'Maybe', icon: 'help-circle-outline' },
  { rsvp: 'no', label: "Can't go", icon: 'close-circle-outline' },
] as const;

/**
 * Turns the raw answers into what the page draws. A null result means that the event is not there,
 * which the screen tells apart from a read that is still running.
 */
async function readEvent(id: string, me: string) {
  // Neither query needs the other's result, so they run side by side. If one of them rejects, the
  // whole read fails.
  const [event, answers] = await Promise.all([getEvent(id), listAttendees(id)]);
  if (!event) return null;
  // Host and guests are looked up in one call, which has to wait for the two queries above because
  // they supply the ids.
  const people = await getUsersByIds([event.creator_id, ...answers.map(({ user_id }) => user_id)]);
  // Someone who answered but has no entry in `people` still counts: spreading undefined adds
  // nothing, and the id set last gives the row its key. With answers a: yes, b: maybe, c: yes,
  // `guests('yes')` holds a and c.
  const guests = (wanted: Rsvp) =>
    answers.filter(({ rsvp }) => rsvp === wanted).map(({ user_id }) => ({ ...people[user_id], id: user_id }));
  const mine = answers.find(({ user_id }) => user_id === me)?.rsvp;
  return { event, mine, host: people[event.creator_id], going: guests('yes'), maybe: guests('maybe') };
}

/** One event: when and where, my answer, and who else comes. */
export function EventScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  // Someone must be signed in here. This id picks out my own answer and decides whether the delete
  // button appears.
  const me = useMyUserId()!;
  const goBack = () => leave('/events');
  const { write } = useWrite();
  const [isInviting, setInviting] = useState(false);
  const load = useLoad(['event', id], () => readEvent(id, me));

  // An invitation's link outlives its event.
  const isGone = (load.data === null && !load.isReading) || load.isMalformed;
  // An effect event sees the latest `goBack` without being a dependency, so a new render alone
  // does not bring up the alert again.
  const tellGone = useEffectEvent(() => {
    showAlert('Not found', 'This event no longer exists.');
    goBack();
  });
  useEffect(() => {
    if (isGone) tellGone();
  }, [isGone]);

  // Saves my answer; choosing another one later goes the same way.
  function answer(rsvp: Rsvp) {
    light();
    return write('Could not save your answer', () => setRsvp(id, me, rsvp), {
      key: 'answer',
      inTurn: true,
      // Only `mine` changes at once. Going from maybe to yes marks the Going button immediately,
      // while the guest lists and their counts wait for the reload. The held value can be null,
      // and is then passed on as it is.
      atOnce: () => load.change((held) => held && { ...held, mine: rsvp }),
      reload: load,
    });
  }

  // Leaves the screen only after a confirmed and successful delete. If the write yields nothing,
  // the event stays in view.
  async function remove() {
    if (!(await confirmDestructive('Delete event', 'This removes the event for everyone.'))) return;
    if (await write('Could not delete the event', () => deleteEvent(id))) goBack();
  }

  // Before the data arrives `creator_id` is undefined and does not match my id, so the button
  // stays away until the creator is known.
  const headerRight = () =>
    load.data?.event.creator_id === me && (
      <HeaderIcon icon="trash-outline" label="Delete event" onPress={remove} />
    );

  return (
    <Screen>
      <Stack.Screen options={{ title: 'Event', headerRight }} />
      <Loaded load={load} failure="Could not load this event">
        {({ event, mine, host, going, maybe }) => (
          <Page reload={load.reload}>
            <Words kind="large">{event.title}</Words>
            <Fact icon="calendar-outline" text={dateLine(event, 'long')} />
            {!!event.location_text && <Fact icon="location-outline" text={event.location_text} />}
            {!!event.description && <Words>{event.description}</Words>}
            <Words kind="muted">Hosted by {personName(host, 'Member')}</Words>
            <Line>
              {RSVP_CHOICES.map(({ rsvp, ...choice }) => (
                <Choice key={rsvp} {...choice} chosen={mine === rsvp} onPress={() => answer(rsvp)} />
              ))}
            </Line>
            {takesInvites(event) && (
              <Button
                label="Invite people"
                icon="person-add-outline"
                kind="secondary"
                onPress={() => setInviting(true)}
              />
            )}
            <Guests title="Going" guests={going} />
            {!going.length && <Words kind="muted">No one yet — be the first!</Words>}
            {maybe.length > 0 && <Guests title="Maybe" guests={maybe} />}
            <EventInviteSheet visible={isInviting} event={event} onClose={() => setInviting(false)} />
          </Page>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * The text takes the width left beside the icon, so a long location wraps there.
 */
function Fact({ icon, text }: { icon: IconName; text: string }) {
  return (
    <Line>
      <Ionicons name={icon} size={20} color={useSurfaceColors().accent} />
      <Words style={styles.fact}>{text}</Words>
    </Line>
  );
}

/**
 * One of several answers of which at most one is chosen, hence the radio role. The chosen one is
 * filled and the others are outlined.
 */
function Choice({
  label,
  icon,
  chosen,
  onPress,
}: {
  label: string;
  icon: IconName;
  chosen: boolean;
  /**
   * Also runs when the choice is already the chosen one, which sends the same answer again.
   */
  onPress: () => void;
}) {
  const colors = useSurfaceColors();
  // Icon and label share this colour, which has to stand out from the filled button when chosen
  // and from the page when not.
  const color = chosen ? colors.onButton : colors.accent;
  return (
    <Pressable
      accessibilityRole="radio"
      accessibilityLabel={label}
      aria-checked={chosen}
      onPress={onPress}
      style={[
        styles.choice,
        chosen
          ? { backgroundColor: colors.button, borderColor: colors.button }
          : { borderColor: colors.accent },
      ]}
    >
      <Ionicons name={icon} size={22} color={color} />
      <Words kind="title" center style={{ color }}>
        {label}
      </Words>
    </Pressable>
  );
}

/**
 * The heading shows even for an empty list, as "Going · 0"; the caller decides whether to leave
 * the section out or add a line below it. The guests are partial because a person may have been
 * found by id alone, and is then named "Member".
 */
function Guests({ title, guests }: { title: string; guests: Partial<UserBrief>[] }) {
  return (
    <>
      <PageLabel text={`${title} · ${guests.length}`} />
      {guests.length > 0 && (
        <Line wrap>
          {guests.map((guest) => (
            <Column key={guest.id} gap="xs" style={styles.guest}>
              <Avatar url={guest.avatar_url} name={personName(guest, 'Member')} size={44} />
              <Words kind="caption" numberOfLines={1} style={styles.name}>
                {personName(guest, 'Member')}
              </Words>
            </Column>
          ))}
        </Line>
      )}
    </>
  );
}

/**
 * The three choices share the row equally through `flex: 1`. A guest's name is held to the 82
 * points of its column, so a long one is cut off instead of pushing its neighbours.
 */
const styles = StyleSheet.create({
  fact: { flex: 1 },
  choice: { flex: 1, alignItems: 'center', paddingVertical: space.s, borderWidth: 1, borderRadius: radius.m },
  guest: { width: 82, alignItems: 'center' },
  name: { maxWidth: '100%' },
});
