/*
 * Draws three pressable totals and, below them, a line about shared contacts and groups. The
 * COUNTERS table drives the totals, and pressing one opens the follows route on the matching tab.
 * The shared line is left out when there is nothing in common.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { router } from 'expo-router';
import { Pressable, StyleSheet } from 'react-native';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import type { ProfileMutuals } from '@/queries/people/people';
import { nameOfPerson, type Person } from './loadPerson';

/**
 * The first word of each pair is both the field read from `social` and the tab sent to the follows
 * route, so it has to fit both.
 */
const COUNTERS = [
  ['followers', 'Followers'],
  ['following', 'Following'],
  ['likes', 'Likes'],
] as const;

/**
 * A count of zero is falsy and gets filtered out, so no separator is left behind. With 0 contacts
 * and 2 groups only the groups part remains; with neither, the result is an empty string.
 */
const mutualLine = ({ mutual_contacts, groups_in_common }: ProfileMutuals) =>
  [
    mutual_contacts && countOf(mutual_contacts, 'mutual contact'),
    groups_in_common && `${countOf(groups_in_common, 'group')} in common`,
  ]
    .filter(Boolean)
    .join(' · ');

/** How many follow and like a profile, each number leading to the people behind it; and what we share. */
export function PersonCounters({ person }: { person: Person }) {
  const { muted } = useSurfaceColors();
  const { social, profile, mutuals } = person;
  const common = mutualLine(mutuals);
  const open = (tab: string) =>
    router.push({
      pathname: '/(app)/follows/[id]',
      params: { id: profile.id, tab, name: nameOfPerson(person) },
    });
  return (
    <Column style={styles.counters}>
      <Line>
        {COUNTERS.map(([list, label]) => (
          <Pressable
            key={list}
            accessibilityRole="button"
            accessibilityLabel={`${social[list].toLocaleString()} ${label}`}
            onPress={() => open(list)}
            style={({ pressed }) => [styles.counter, pressed && styles.pressed]}
          >
            <Words kind="heading">{social[list].toLocaleString()}</Words>
            <Words kind="muted">{label}</Words>
          </Pressable>
        ))}
      </Line>
      {!!common && (
        <Line style={styles.common}>
          <Ionicons name="people-outline" size={16} color={muted} />
          <Words kind="muted">{common}</Words>
        </Line>
      )}
    </Column>
  );
}

const styles = StyleSheet.create({
  counters: { paddingVertical: space.l },
  counter: { flex: 1, alignItems: 'center' },
  pressed: { opacity: 0.6 },
  common: { justifyContent: 'center' },
});
