/*
 * Supplies the building blocks of the explore page: section headers, empty and failed states, a
 * horizontal rail, and the cards for items and people. A rail takes a load and a card renderer and
 * picks between failure, empty text and strip. Tapping an item goes through `useOpenItem`, which
 * routes communities and events to their pages but sends channels through a join check first. The
 * texts on person cards come from `suggestionReason`; those on item cards are handed in by the
 * caller.
 */
import { router } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { openPerson } from '@/components/people/profile/personLinks';
import { Strip } from '@/components/people/profile/Strip';
import { openChat, useJoining } from '@/components/people/search/useJoining';
import { Avatar } from '@/components/ui/Avatar';
import { VerifiedBadge } from '@/components/ui/Badges';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { Pill } from '@/components/ui/display/Pill';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import type { Load } from '@/components/ui/load/useLoad';
import { Picture } from '@/components/ui/pictures/Picture';
import { confirmAction } from '@/lib/feedback/dialogs';
import { personName } from '@/lib/user/personName';
import type { DiscoveredItem, PeopleSuggestion } from '@/queries/people/discovery';
import { suggestionReason } from './exploreLines';

export const SectionHeader = ({ title, hint }: { title: string; hint?: string }) => (
  <SectionLabel right={hint && <Words kind="caption">{hint}</Words>} style={styles.header}>
    {title}
  </SectionLabel>
);

export const EmptyLine = ({ text }: { text: string }) => <Words kind="muted">{text}</Words>;

/** A section fails by itself; the rest of the page stands. */
export const SectionFailure = ({ load }: { load: Load<unknown> }) =>
  load.error && <Notice tone="muted" text="Could not load this." action="Try again" onAction={load.reload} />;

/**
 * `card` is handed straight to `map`, so the element it returns needs its own `key`.
 */
export function Rail<Item>(props: { load: Load<Item[]>; empty: string; card: (item: Item) => ReactNode }) {
  const { load, empty, card } = props;
  // With neither data nor an error, as during a first load, `SectionFailure` renders nothing, so
  // the rail stays blank until there is something to say. Once there is data, an error no longer
  // replaces the strip.
  if (!load.data) return <SectionFailure load={load} />;
  return load.data.length ? <Strip>{load.data.map(card)}</Strip> : <EmptyLine text={empty} />;
}

/**
 * `as const` keeps the icon names as literal types, not plain strings, so they can be checked
 * against what `Picture` accepts.
 */
const KINDS = {
  channel: { icon: 'megaphone-outline', label: 'Channel' },
  community: { icon: 'people-outline', label: 'Community' },
  event: { icon: 'calendar-outline', label: 'Event' },
} as const;

/**
 * Returns the handler instead of opening directly, because `useJoining` is a hook and has to run
 * during render, not on a tap.
 */
function useOpenItem(): (item: DiscoveredItem) => unknown {
  const { join } = useJoining();
  return async ({ kind, id, title, joined }) => {
    // Communities and events have pages of their own, so they open without asking, joined or not.
    // Any kind that is neither channel nor community takes the event route.
    if (kind !== 'channel')
      return router.push({
        pathname: kind === 'community' ? '/(app)/community/[id]' : '/(app)/event/[id]',
        params: { id },
      });
    // From here `kind` can only be 'channel'. The same object serves both opening and joining,
    // with the item's `title` passed as `name`.
    const channel = { id, name: title, type: kind } as const;
    // Somebody who has joined skips the question. For others, declining the dialog leaves them
    // where they were.
    if (joined) return openChat(channel);
    // Only subscribers read a channel: to anybody else it would look empty.
    if (await confirmAction({ title, message: 'Join this channel to read its posts.', action: 'Join' }))
      await join(channel);
  };
}

export function ItemCard({ item, line }: { item: DiscoveredItem; line: string }) {
  const openItem = useOpenItem();
  // Falls back to 'event' for any other kind, in line with the route that `useOpenItem` picks, so
  // the lookup cannot come back undefined.
  const { icon, label } = KINDS[item.kind === 'channel' || item.kind === 'community' ? item.kind : 'event'];
  return (
    <Card label={`${label}: ${item.title}. ${line}`} onPress={() => openItem(item)} style={styles.item}>
      <Line>
        <Picture url={item.avatar_url} alt="" icon={icon} iconSize={20} style={styles.picture} />
        <Words kind="caption" style={styles.kind}>
          {label}
        </Words>
      </Line>
      <Words kind="title" numberOfLines={2}>
        {item.title}
      </Words>
      <Words kind="muted" numberOfLines={2}>
        {line}
      </Words>
    </Card>
  );
}

/**
 * The label carries the name and the reason together, for example "Ada, 2 mutual contacts". The
 * reason is computed once, so the label and the visible caption cannot differ.
 */
export function SuggestionCard({ person }: { person: PeopleSuggestion }) {
  const name = personName(person);
  const reason = suggestionReason(person);
  return (
    <Card label={`${name}, ${reason}`} onPress={() => openPerson(person.id)} style={styles.person}>
      <Column gap="xs" style={styles.centred}>
        <Avatar url={person.avatar_url} name={name} size={56} />
        <Line gap="xs" style={styles.nameLine}>
          <Words numberOfLines={1} style={styles.name}>
            {name}
          </Words>
          {person.verified && <VerifiedBadge size={12} />}
        </Line>
        <Words kind="caption" center numberOfLines={2} style={styles.reason}>
          {reason}
        </Words>
        <Pill label="View" />
      </Column>
    </Card>
  );
}

/**
 * The fixed card widths keep a strip even whatever the length of the text. `flexShrink` on the
 * name lets a long one be cut short and leaves room for the badge beside it, and `minHeight` on
 * the reason reserves space so that the "View" pill doesn't move up under a short one.
 */
const styles = StyleSheet.create({
  header: { marginTop: 24 },
  item: { width: 210 },
  picture: { width: 40, height: 40, borderRadius: 20 },
  kind: { fontWeight: '700', textTransform: 'uppercase' },
  person: { width: 140 },
  centred: { alignItems: 'center' },
  nameLine: { maxWidth: '100%' },
  name: { fontWeight: '600', flexShrink: 1 },
  reason: { minHeight: 32 },
});
