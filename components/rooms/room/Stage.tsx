/*
 * Sorts the people in a room into speakers, raised hands and listeners, and draws each group in
 * its own way, with notices above that tell the user where they stand. One helper, `seat`, builds
 * the props that tiles, faces and hand rows have in common, so names, speaking marks and menus
 * work alike in all of them. Everything is derived from `room` and `use` on each render, and no
 * state is kept here.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { radius, space, theme } from '@/lib/look/theme';
import { StreamView } from '@/platform/rtc';
import type { Room, RoomPerson } from '@/queries/rooms/rooms';
import { usePersonMenu } from './usePersonMenu';
import type { RoomUse } from './useRoom';

/** Who has the floor, who asks for it, and who listens. */
export function Stage({ use, room }: { use: RoomUse; room: Room }) {
  const { me, reception, captured } = use;
  const openMenu = usePersonMenu(use);
  const speakers = room.people.filter(({ maySpeak }) => maySpeak);
  // Filled for hosts only. For anybody else, listeners with a raised hand stay among the listeners
  // and show a hand mark there.
  const hands = me?.isHost ? room.people.filter(({ handRaised }) => handRaised) : [];
  // `includes` compares objects, which works because both lists are filtered from the same
  // `room.people`.
  const listeners = room.people.filter((person) => !person.maySpeak && !hands.includes(person));
  // "You" depends on `me` being the very object from `room.people`, not a copy. Speaking also
  // requires the microphone to be on, so the ring goes out on muting even if the person's id is
  // still in the speaking list.
  const seat = (person: RoomPerson): SeatProps => ({
    person,
    name: person === me ? 'You' : person.name,
    speaking: person.microphoneOn && reception.speaking.includes(person.id),
    onPress: () => openMenu(person),
  });
  // The first notice is for someone who can't speak while no host is present to allow it. The last
  // is for someone who isn't a host and may speak but is still muted. In video rooms one or two
  // speakers each get a full row, and from three on the tiles go two to a row.
  return (
    <ScrollView contentContainerStyle={styles.content}>
      {me && !me.maySpeak && !room.people.some(({ isHost }) => isHost) && (
        <Notice icon="hand-right-outline" tone="muted" text="No host is here right now to let you speak." />
      )}
      {me?.muted && (
        <Notice icon="mic-off-outline" text="A host has muted you. Raise your hand to ask to speak." />
      )}
      {me?.maySpeak && use.muted && !me.isHost && (
        <Notice icon="mic-outline" text="You can speak. Unmute when you are ready." />
      )}
      <View style={styles.grid}>
        {speakers.map((person) =>
          room.kind === 'video' ? (
            <Tile
              key={person.id}
              {...seat(person)}
              picture={use.pictureOf(person)}
              mirror={person === me && captured.picture?.source === 'front'}
              wide={speakers.length < 3}
            />
          ) : (
            <Face key={person.id} {...seat(person)} />
          ),
        )}
      </View>
      {hands.length > 0 && <SectionLabel>Asking to speak</SectionLabel>}
      {hands.map((person) => (
        <Hand
          key={person.id}
          {...seat(person)}
          onAllow={() => use.give('Could not change it', { action: 'allow', userId: person.id })}
        />
      ))}
      {listeners.length > 0 && <SectionLabel>Listening</SectionLabel>}
      <View style={styles.grid}>
        {listeners.map((person) => (
          <Face key={person.id} {...seat(person)} />
        ))}
      </View>
    </ScrollView>
  );
}

/**
 * What the three ways of drawing a person share. `name` may be "You", so the avatars in `Face` and
 * `Tile` use `person.name` instead.
 */
interface SeatProps {
  person: RoomPerson;
  name: string;
  speaking: boolean;
  onPress: () => void;
}

/**
 * Puts into words what the ring and the marks show only by sight, for screen readers.
 */
function labelOf({ person, name, speaking }: SeatProps) {
  // The right to speak is looked at first, so a speaker is never called listening. A speaker with
  // an open microphone who is silent gets an empty text.
  const doing = person.maySpeak
    ? speaking
      ? 'speaking'
      : person.microphoneOn
        ? ''
        : 'muted'
    : person.handRaised
      ? 'hand raised'
      : 'listening';
  // Empty and false parts drop out: "Ana, host, muted", "You, listening", or just "Ana" for a
  // silent speaker who isn't a host.
  return [name, person.isHost && 'host', doing].filter(Boolean).join(', ');
}

/**
 * The button stands beside the pressable area and not inside it, so allowing someone to speak and
 * opening their menu stay two separate targets.
 */
function Hand({ onAllow, ...props }: SeatProps & { onAllow: () => unknown }) {
  const { person, name, onPress } = props;
  return (
    <Line gap="m">
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={labelOf(props)}
        onPress={onPress}
        style={styles.asking}
      >
        <Avatar url={person.avatarUrl} name={name} size={40} />
        <Words kind="title" numberOfLines={1} style={styles.fill}>
          {name}
        </Words>
      </Pressable>
      <Button small label="Let speak" accessibilityLabel={`Let ${name} speak`} onPress={onAllow} />
    </Line>
  );
}

/**
 * Used for speakers outside video rooms and for listeners everywhere. Speakers get a bigger avatar
 * and three to a row, listeners a smaller one and four to a row.
 */
function Face(props: SeatProps) {
  const { person, name, speaking, onPress } = props;
  // A speaker is marked only when the microphone is off, a listener only when a hand is raised. In
  // the other cases this is false and no mark is drawn.
  const mark = person.maySpeak ? !person.microphoneOn && 'mic-off' : person.handRaised && 'hand-right';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={labelOf(props)}
      onPress={onPress}
      style={[styles.face, !person.maySpeak && styles.smallFace]}
    >
      <View style={[styles.ring, speaking && styles.speaking]}>
        <Avatar url={person.avatarUrl} name={person.name} size={person.maySpeak ? 76 : 52} />
        {mark && (
          <View style={styles.mark}>
            <Ionicons name={mark} size={14} color={theme.white} />
          </View>
        )}
      </View>
      <Words numberOfLines={1} center>
        {name}
      </Words>
      {person.isHost && <Words kind="caption">Host</Words>}
    </Pressable>
  );
}

/**
 * Falls back to the avatar while there is no picture. `mirror` is set only for the user's own
 * front camera, so others are seen the right way round.
 */
function Tile({
  picture,
  mirror,
  wide,
  ...props
}: SeatProps & { picture?: string; mirror: boolean; wide: boolean }) {
  const { person, name, speaking, onPress } = props;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={labelOf(props)}
      onPress={onPress}
      style={[styles.cell, wide && styles.wideCell]}
    >
      <View style={[styles.tile, speaking && styles.speaking]}>
        {picture ? (
          <StreamView address={picture} mirror={mirror} style={StyleSheet.absoluteFill} />
        ) : (
          <Avatar url={person.avatarUrl} name={person.name} size={72} />
        )}
        <Line gap="xs" style={styles.tag}>
          {!person.microphoneOn && <Ionicons name="mic-off" size={13} color={theme.white} />}
          <Words kind="caption" numberOfLines={1} style={styles.tagText}>
            {name}
          </Words>
        </Line>
      </View>
    </Pressable>
  );
}

/**
 * `ring` and `tile` have a border at all times, and `speaking` changes only its colour, so nothing
 * moves when somebody starts to talk. `smallFace` and `wideCell` come later in their style arrays
 * and override the widths of `face` and `cell`. The tag adds B3 to `theme.dark` as alpha digits,
 * about 70% opaque, which needs that colour to be a six-digit hex.
 */
const styles = StyleSheet.create({
  content: { paddingHorizontal: space.l, paddingVertical: space.s, gap: space.s },
  fill: { flex: 1 },
  asking: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.m },
  grid: { flexDirection: 'row', flexWrap: 'wrap' },
  face: { width: '33.3%', alignItems: 'center', paddingVertical: space.s, paddingHorizontal: space.xs },
  smallFace: { width: '25%' },
  ring: { padding: 3, borderWidth: 3, borderColor: 'transparent', borderRadius: radius.full },
  speaking: { borderColor: theme.online },
  mark: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    padding: 5,
    borderRadius: radius.full,
    backgroundColor: theme.darkBorder,
  },
  cell: { width: '50%', aspectRatio: 0.8, padding: 2 },
  wideCell: { width: '100%', aspectRatio: 1.25 },
  tile: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.m,
    borderWidth: 2,
    borderColor: theme.dark,
    overflow: 'hidden',
    backgroundColor: theme.darkCard,
  },
  tag: {
    position: 'absolute',
    left: space.s,
    bottom: space.s,
    maxWidth: '85%',
    paddingHorizontal: space.s,
    paddingVertical: 3,
    borderRadius: radius.full,
    backgroundColor: `${theme.dark}B3`,
  },
  tagText: { color: theme.white, flexShrink: 1 },
});
