import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { WideButton } from '@/components/publishing/Page';
import { Arrow } from '@/components/ui/Arrow';
import { Avatar } from '@/components/ui/Avatar';
import { Card } from '@/components/ui/display/Card';
import { Column } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { HeaderIcon } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Screen } from '@/components/ui/Screen';
import { tap } from '@/lib/feedback/haptics';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';
import {
  type EventInvite,
  type EventRow,
  listMyEvents,
  listMyPendingInvites,
  type Rsvp,
  setRsvp,
} from '@/queries/publishing/events';
import { dateLine } from './eventWords';
import { NewEventSheet } from './NewEventSheet';

/**
 * Events and invitations load side by side, but the inviters have to wait, as their ids come from
 * the invitations. `inviters` is looked up by user id when the cards are drawn.
 */
async function readEvents(me: string) {
  const [events, invites] = await Promise.all([listMyEvents(me), listMyPendingInvites(me)]);
  return { events, invites, inviters: await getUsersByIds(invites.map(({ inviter_id }) => inviter_id)) };
}

/** The invitations that wait for my answer, and the events ahead. */
export function EventsScreen() {
  const me = useMyUserId()!;
  const router = useRouter();
  const { write } = useWrite();
  const [isCreating, setCreating] = useState(false);
  const load = useLoad(['events'], () => readEvents(me));
  // Until the first read is done there is no data. The empty defaults then leave the header out
  // and spare the code below any null checks.
  const { invites = [], inviters = {} } = load.data ?? {};
  const open = (id: string) => router.push(`/event/${id}`);
  // Shared by the header icon and by the button of the empty list.
  const create = () => setCreating(true);

  // Takes "yes" or "no" from a card. A yes can change the list of events, so it reloads; after a
  // no, dropping the card is enough.
  function answer(invite: EventInvite, rsvp: Rsvp) {
    tap();
    return write('Could not save your answer', () => setRsvp(invite.event.id, me, rsvp), {
      key: invite.id,
      // Filters by the invitation's id, not the event's. With invitations 1, 2 and 3 held,
      // answering 2 leaves 1 and 3, and the count in the heading falls from 3 to 2. `held` needs
      // no null check because `readEvents` always gives an object.
      atOnce: () =>
        load.change((held) => ({ ...held, invites: held.invites.filter(({ id }) => id !== invite.id) })),
      reload: rsvp === 'yes' ? load : undefined,
    });
  }

  // Holds the heading of the events as well. "Upcoming" is there to part the two groups, so it
  // appears only when there are both invitations above and events below.
  const invitations = (
    <Column>
      <SectionLabel style={styles.label}>{`INVITATIONS · ${invites.length}`}</SectionLabel>
      {invites.map((invite) => (
        <InviteCard
          key={invite.id}
          event={invite.event}
          inviter={inviters[invite.inviter_id]}
          onPress={() => open(invite.event.id)}
          onAnswer={(rsvp) => answer(invite, rsvp)}
        />
      ))}
      {!!load.data?.events.length && <SectionLabel>Upcoming</SectionLabel>}
    </Column>
  );

  // With no invitations the header is null, which takes the "Upcoming" heading away with it and
  // leaves a plain list.
  return (
    <Screen>
      <Stack.Screen
        options={{
          title: 'Events',
          headerRight: () => <HeaderIcon icon="add" label="New event" onPress={create} />,
        }}
      />
      <LoadedList
        spaced
        load={load}
        rows={({ events }) => events}
        failure="Could not load your events"
        header={invites.length ? invitations : null}
        empty={{
          icon: 'calendar-outline',
          title: 'No upcoming events',
          body: 'Create one to plan a meetup.',
          action: 'New event',
          onAction: create,
        }}
        row={(event: EventRow) => <EventCard event={event} onPress={() => open(event.id)} />}
      />
      <NewEventSheet visible={isCreating} onClose={() => setCreating(false)} onCreated={open} />
    </Screen>
  );
}

/**
 * A component rather than a shared element, because the colour comes from a hook and hooks must
 * run during a render.
 */
const Chevron = () => <Arrow name="chevron-forward" size={18} color={useSurfaceColors().muted} />;

/**
 * Pressing the card opens the event, while the buttons in its footer answer without leaving the
 * list. There is no "Maybe" here; that answer is given on the event's own screen.
 */
function InviteCard(props: {
  event: EventInvite['event'];
  /**
   * Missing when the lookup found nobody for the invitation's `inviter_id`. The avatar and the
   * name have to cope with that.
   */
  inviter?: UserBrief;
  onPress: () => void;
  /**
   * The result is ignored: the card does not wait for the write, and vanishes when the held list
   * changes.
   */
  onAnswer: (rsvp: Rsvp) => unknown;
}) {
  const { event, inviter, onPress, onAnswer } = props;
  const buttons = (
    <>
      <WideButton small label="Going" onPress={() => onAnswer('yes')} />
      <WideButton small label="Can't go" kind="cancel" onPress={() => onAnswer('no')} />
    </>
  );
  return (
    <Card row onPress={onPress} footer={buttons}>
      <Avatar url={inviter?.avatar_url} name={personName(inviter)} size={36} />
      <Column grow gap="xs">
        <Words kind="title" numberOfLines={1}>
          {event.title}
        </Words>
        <Words kind="muted" numberOfLines={1}>{`${dateLine(event)} · from ${personName(inviter)}`}</Words>
      </Column>
      <Chevron />
    </Card>
  );
}

/**
 * Shows the day twice, as a tile and in words. The tile is hidden from screen readers, since the
 * line from `dateLine` already says it.
 */
function EventCard({ event, onPress }: { event: EventRow; onPress: () => void }) {
  // Month and day are read in the phone's zone, as `dateLine` does, so the two agree. A start of
  // 2026-03-09T23:30Z gives the 10th on a phone two hours ahead of UTC.
  const start = new Date(event.starts_at);
  return (
    <Card row onPress={onPress}>
      <View aria-hidden style={[styles.tile, { backgroundColor: useSurfaceColors().tint }]}>
        <Words kind="caption" tone="accent">
          {start.toLocaleDateString(undefined, { month: 'short' }).toUpperCase()}
        </Words>
        <Words kind="heading" tone="accent">
          {start.getDate()}
        </Words>
      </View>
      <Column grow gap="xs">
        <Words kind="title" numberOfLines={1}>
          {event.title}
        </Words>
        <Words kind="muted" numberOfLines={1}>
          {dateLine(event)}
        </Words>
        {!!event.location_text && (
          <Words kind="muted" numberOfLines={1}>
            📍 {event.location_text}
          </Words>
        )}
      </Column>
      <Chevron />
    </Card>
  );
}

/**
 * `minWidth` lets the tile grow where a language has longer short names for months.
 */
const styles = StyleSheet.create({
  label: { marginTop: 0, marginBottom: 0 },
  tile: { minWidth: 54, padding: space.s, borderRadius: radius.m, alignItems: 'center' },
});
