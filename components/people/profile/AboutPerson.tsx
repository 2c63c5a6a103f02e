import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Section } from '@/components/ui/Row';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { openLink } from '@/lib/navigation/links';
import { formatInboxTime } from '@/lib/time/time';
import type { ProfileMutuals } from '@/queries/people/people';
import { liveStatusLine, liveStatusOf } from '@/queries/people/presence';
import { aboutRows, type Person } from './loadPerson';

const several = (count: number, thing: string) => `${count} ${thing}${count === 1 ? '' : 's'}`;

function mutualLine({ visible, mutual_contacts, groups_in_common }: ProfileMutuals): string {
  if (!visible) return '';
  return [
    mutual_contacts && several(mutual_contacts, 'mutual contact'),
    groups_in_common && `${several(groups_in_common, 'group')} in common`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** What somebody tells about themselves, and what we share. */
export function AboutPerson({ person }: { person: Person }) {
  const router = useRouter();
  const colors = useSurfaceColors();
  const { profile, mutuals, isMe } = person;
  const status = liveStatusLine(liveStatusOf(profile), formatInboxTime);
  const common = mutualLine(mutuals);
  const groups = mutuals.visible ? (mutuals.groups ?? []) : [];
  const rows = aboutRows(person);
  return (
    <View style={styles.page}>
      {!!common && (
        <View style={styles.common}>
          <Ionicons name="people-outline" size={16} color={colors.muted} />
          <Text style={[type.small, { color: colors.muted }]}>{common}</Text>
        </View>
      )}
      {!!status && <Fact title="Status" text={status} />}
      {!!profile.bio && <Fact title="About" text={profile.bio} />}
      {rows.length > 0 && (
        <Section title={isMe ? 'About you' : 'About them'}>
          {rows.map(([label, value]) => (
            <View key={label} style={styles.row}>
              <Text style={[styles.label, { color: colors.muted }]}>{label}</Text>
              <Text
                selectable
                onPress={label === 'Website' ? () => openLink(webAddress(value), router as never) : undefined}
                style={[styles.value, { color: label === 'Website' ? colors.accent : colors.text }]}
              >
                {value}
              </Text>
            </View>
          ))}
        </Section>
      )}
      {groups.length > 0 && (
        <Section title="Groups in common">
          <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.groups}>
            {groups.map((group) => (
              <Pressable
                key={group.id}
                accessibilityRole="button"
                accessibilityLabel={group.name ?? 'Group'}
                onPress={() =>
                  router.push({
                    pathname: '/(app)/chat/[id]',
                    params: { id: group.id, title: group.name ?? 'Group', convType: 'group' },
                  } as never)
                }
                style={styles.group}
              >
                <Avatar url={group.avatar_url} name={group.name} size={56} color="#10B981" />
                <Text numberOfLines={2} style={[styles.groupName, { color: colors.text }]}>
                  {group.name ?? 'Group'}
                </Text>
              </Pressable>
            ))}
          </ScrollView>
        </Section>
      )}
    </View>
  );
}

/** People write their site as they say it: "anna.example". */
const webAddress = (text: string) => (/^[a-z][a-z\d+.-]*:/i.test(text) ? text : `https://${text}`);

function Fact({ title, text }: { title: string; text: string }) {
  const colors = useSurfaceColors();
  return (
    <Section title={title}>
      <Text selectable style={[styles.text, { color: colors.text }]}>
        {text}
      </Text>
    </Section>
  );
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: space.l },
  common: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    paddingTop: space.m,
  },
  text: { ...type.body, padding: space.l },
  row: { flexDirection: 'row', gap: space.m, paddingHorizontal: space.l, paddingVertical: space.m },
  label: { ...type.body, width: 96 },
  value: { ...type.body, flex: 1 },
  groups: { padding: space.m, gap: space.m },
  group: { width: 72, alignItems: 'center', gap: space.xs },
  groupName: { ...type.caption, textAlign: 'center' },
});
