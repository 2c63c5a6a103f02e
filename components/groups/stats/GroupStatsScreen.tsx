/*
 * Shows a group's figures for the last thirty days as number tiles, three bar charts and a ranking
 * of members. The route gives the id, one load fetches all the figures, and the parts further down
 * only turn that single result into words and bars. RefusedOr wraps the loading view and gets the
 * load's error, so a refusal can be told apart from an ordinary failure. Pulling the page down
 * runs the same load again.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { openPerson } from '@/components/people/profile/personLinks';
import { Avatar } from '@/components/ui/Avatar';
import { Card } from '@/components/ui/display/Card';
import { Column, Line } from '@/components/ui/display/layout';
import { ProgressBar } from '@/components/ui/display/ProgressBar';
import { StatTiles } from '@/components/ui/display/StatTiles';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { Screen } from '@/components/ui/Screen';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { countOf } from '@/lib/text/amounts';
import { type GroupStats, getGroupStats } from '@/queries/groups/stats';
import { RefusedOr } from '../RefusedOr';
import { BarChart } from './BarChart';
import { busiestHour, dayLabel, hourLabel, messagesSummary, movesText } from './statsWords';

/** Orange stands apart from the accent for colour-blind people too. */
const LEAVE_COLOR = '#EA580C';

/** The last thirty days of a group or channel, for its admins. */
export function GroupStatsScreen() {
  // The title is optional and only heads the screen; the figures depend on the id alone.
  const { id, title } = useLocalSearchParams<{ id: string; title?: string }>();
  // The id is part of the key, which tells one group's figures from another's.
  const load = useLoad(['group-stats', id], () => getGroupStats(id));
  const refresh = useRefresh(load.reload);
  return (
    <Screen>
      <Stack.Screen options={{ title: title ? `${title} · Statistics` : 'Statistics' }} />
      <RefusedOr error={load.error}>
        <Loaded
          load={load}
          failure="Could not load the statistics"
          missing={{ icon: 'stats-chart-outline', title: 'No statistics yet.' }}
        >
          {(stats) => (
            <ScrollView refreshControl={refresh} contentContainerStyle={styles.page}>
              <Words kind="muted">Last 30 days</Words>
              <StatTiles
                stats={[
                  { label: 'Members now', value: stats.members },
                  { label: 'Joined', value: stats.joins },
                  { label: 'Left', value: stats.leaves },
                  { label: 'Messages', value: stats.messages },
                ]}
              />
              <Charts stats={stats} />
              <MostActive top={stats.top} />
              <Words kind="caption" center>
                Times are in your time zone. Joins and leaves before this update may be incomplete.
              </Words>
            </ScrollView>
          )}
        </Loaded>
      </RefusedOr>
    </Screen>
  );
}

/**
 * The title has the header role, so a screen reader can move from card to card.
 */
const StatsCard = ({ title, children }: { title: string; children: ReactNode }) => (
  <Card>
    <Words kind="title" accessibilityRole="header">
      {title}
    </Words>
    {children}
  </Card>
);

/**
 * Ties a colour to its meaning. It needs the same colour value that the chart beside it gets.
 */
const Legend = ({ label, color }: { label: string; color: string }) => (
  <Line gap="xs">
    <View style={[styles.dot, { backgroundColor: color }]} />
    <Words kind="caption">{label}</Words>
  </Line>
);

/**
 * Only the first chart passes a downColor, so joins rise and leaves hang in two halves, while the
 * two message charts use the full height. Until a bar is chosen, each caption sums up the whole
 * period.
 */
function Charts({ stats }: { stats: GroupStats }) {
  const { days, hours } = stats;
  const { accent } = useSurfaceColors();
  // Only the two ends of the day axis are named. The right one is a fixed word, so the days must
  // run from the oldest to today. Without days the left label is empty.
  const dayAxis = [days[0] ? dayLabel(days[0].d) : '', 'Today'];
  // Makes a column for a count of messages, for days and hours alike. With no down figure, the bar
  // only rises. The caption names the day or hour first, then the count.
  const sent = (when: string, count: number) => ({
    text: `${when}: ${countOf(count, 'message')}`,
    up: count,
  });
  return (
    <>
      <StatsCard title="Members joined and left">
        <Line gap="m">
          <Legend label="Joined" color={accent} />
          <Legend label="Left" color={LEAVE_COLOR} />
        </Line>
        <BarChart
          columns={days.map((day) => ({
            text: `${dayLabel(day.d)}: ${movesText(day)}`,
            up: day.joins,
            down: day.leaves,
          }))}
          color={accent}
          downColor={LEAVE_COLOR}
          summary={movesText(stats)}
          axis={dayAxis}
        />
      </StatsCard>
      <StatsCard title="Messages per day">
        <BarChart
          columns={days.map((day) => sent(dayLabel(day.d), day.messages))}
          color={accent}
          summary={messagesSummary(stats)}
          axis={dayAxis}
        />
      </StatsCard>
      <StatsCard title="Busiest hours">
        <BarChart
          columns={hours.map((count, hour) => sent(hourLabel(hour), count))}
          color={accent}
          summary={busiestHour(hours)}
          axis={['00:00', '06:00', '12:00', '18:00', '23:00']}
        />
      </StatsCard>
    </>
  );
}

/**
 * Keeps the order in which the members arrive: the place shown is the index plus one, so sorting
 * is up to the query. Someone without a name appears as "Member", both on screen and to a screen
 * reader.
 */
function MostActive({ top }: Pick<GroupStats, 'top'>) {
  const { accent } = useSurfaceColors();
  // Bars are measured against the first member, who must therefore have the highest count. With 50
  // messages at the top, 10 fill 0.2 of the bar, and 1 would fill 0.02 but is raised to 0.04 to
  // stay visible. The 1 avoids dividing by zero.
  const most = top[0]?.count || 1;
  return (
    <StatsCard title="Most active members">
      {!top.length && <Words kind="muted">No messages in the last 30 days.</Words>}
      {top.map(({ user_id, name, avatar_url, count }, index) => (
        <Pressable
          key={user_id}
          accessibilityRole="button"
          accessibilityLabel={`${index + 1}. ${name ?? 'Member'}, ${countOf(count, 'message')}`}
          onPress={() => openPerson(user_id)}
        >
          <Line gap="m" style={styles.member}>
            <Words kind="muted" center style={styles.place}>
              {index + 1}
            </Words>
            <Avatar url={avatar_url} name={name ?? 'Member'} size={36} />
            <Column grow gap="xs">
              <Words numberOfLines={1}>{name ?? 'Member'}</Words>
              <ProgressBar value={Math.max(0.04, count / most)} label="Messages" height={6} color={accent} />
            </Column>
            <Words kind="muted" style={styles.count}>
              {count.toLocaleString()}
            </Words>
          </Line>
        </Pressable>
      ))}
    </StatsCard>
  );
}

/**
 * The minimum widths help names and bars line up when places reach two digits or counts differ in
 * length.
 */
const styles = StyleSheet.create({
  page: { padding: space.l, paddingBottom: space.xl, gap: space.m },
  dot: { width: 10, height: 10, borderRadius: radius.full },
  member: { paddingVertical: space.xs },
  place: { minWidth: 18 },
  count: { minWidth: 40, textAlign: 'right' },
});
