/*
 * Draws one entry of the log: a face with a small sign on it, the sentence with names to tap, an
 * optional detail and the time. The words and the sign come from `describeAudit`, the colour from
 * the entry's category. Rows know nothing of each other; `first` and `last` alone decide which
 * borders and corners make them look like one card.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { touch } from '@/lib/look/a11y';
import { radius, space, theme, useSurfaceColors } from '@/lib/look/theme';
import { formatClock } from '@/lib/time/time';
import type { AuditEntry } from '@/queries/groups/auditLog';
import { lowStrength } from '../lowStrength';
import { auditSentence, describeAudit, SYSTEM_NAME } from './describeAudit';

/**
 * The keys are the backend's categories. One that isn't here falls back to the accent colour in
 * `AuditRow`, so a new category still draws.
 */
const CATEGORY_COLORS: Record<string, string> = {
  members: '#10B981',
  admins: '#0EA5E9',
  settings: '#2563EB',
  messages: '#F59E0B',
};

/** One entry of the log. Those of a day make one card, from its `first` to its `last`. */
export function AuditRow({ entry, first, last }: { entry: AuditEntry; first: boolean; last: boolean }) {
  const colors = useSurfaceColors();
  const { parts, detail, icon } = describeAudit(entry);
  const color = CATEGORY_COLORS[entry.category] ?? colors.accent;
  const time = formatClock(new Date(entry.at));
  const card = { backgroundColor: colors.card, borderColor: colors.border };
  // Each row draws its bottom border and only the first one a top border, so neighbours share a
  // single line. An entry alone on its day is both `first` and `last` and gets all four corners
  // rounded. The sentence's label ends with the time, which is why the time at the right is hidden
  // from screen readers.
  return (
    <Line gap="m" style={[styles.row, card, first && styles.first, last && styles.last]}>
      <View>
        <Face entry={entry} color={color} />
        <View style={[styles.badge, { backgroundColor: color, borderColor: colors.card }]}>
          <Ionicons name={icon} size={11} color={theme.white} />
        </View>
      </View>
      <Column grow gap="xs">
        <Words accessibilityLabel={`${auditSentence(entry)}, ${time}`}>
          {parts.map((part, index) => {
            // Plain pieces and names are nested in one text, so the sentence wraps as a whole. The
            // pieces carry their own spaces.
            if (typeof part === 'string') return part;
            // Without a `userId` the name stays bold but has neither the accent colour nor a
            // press, as there is no profile to open.
            const { userId, name } = part;
            return (
              <Text
                key={index}
                onPress={userId ? () => openPerson(userId) : undefined}
                style={[styles.name, !!userId && { color: colors.accent }]}
              >
                {name}
              </Text>
            );
          })}
        </Words>
        {detail && (
          <Words kind="muted" numberOfLines={3} style={[styles.detail, { borderColor: color }]}>
            {detail}
          </Words>
        )}
      </Column>
      <Words kind="caption" aria-hidden style={styles.time}>
        {time}
      </Words>
    </Line>
  );
}

/** Who acted, else whom it is about, else the system. */
function Face({ entry, color }: { entry: AuditEntry; color: string }) {
  const { dark } = useSurfaceColors();
  // The id decides, not the name: an entry with an actor's name but no `actor_id` shows the
  // target's face. Id, name and picture are taken together, so they can't come from two people.
  const [id, given, url] = entry.actor_id
    ? [entry.actor_id, entry.actor_name, entry.actor_avatar]
    : [entry.target_id, entry.target_name, entry.target_avatar];
  // With neither an actor nor a target there is no profile, so this is a plain picture and not a
  // button.
  if (!id) {
    return (
      <View
        accessible
        accessibilityRole="image"
        accessibilityLabel={SYSTEM_NAME}
        style={[styles.system, { backgroundColor: lowStrength(color, dark).ground }]}
      >
        <Ionicons name="shield-half-outline" size={20} color={lowStrength(color, dark).icon} />
      </View>
    );
  }
  const name = given ?? 'A member';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Open ${name}'s profile`}
      hitSlop={touch(4)}
      onPress={() => openPerson(id)}
    >
      <Avatar url={url} name={name} size={40} />
    </Pressable>
  );
}

/**
 * `as const` keeps 'center' a literal type; as a plain string it would not fit the styles it is
 * spread into.
 */
const round = { borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' } as const;

const styles = StyleSheet.create({
  row: {
    alignItems: 'flex-start',
    padding: space.m,
    borderWidth: StyleSheet.hairlineWidth,
    borderTopWidth: 0,
  },
  first: { borderTopWidth: StyleSheet.hairlineWidth, borderTopLeftRadius: 16, borderTopRightRadius: 16 },
  last: { borderBottomLeftRadius: 16, borderBottomRightRadius: 16 },
  system: { ...round, width: 40, height: 40 },
  badge: { ...round, position: 'absolute', right: -5, bottom: -5, width: 22, height: 22, borderWidth: 2 },
  name: { fontWeight: '700' },
  detail: { borderLeftWidth: 2, paddingLeft: space.s },
  time: { marginTop: 3 },
});
