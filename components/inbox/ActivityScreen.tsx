/*
 * Lists what others did that concerns the user, page by page, and opens the story or chat behind a
 * tapped entry. Each further page is asked for by the timestamp of the last entry already held. A
 * row picks its badge, sentence and colour by the entry's kind, and leaves out the message preview
 * when the chat is closed.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { usePages } from '@/components/ui/load/usePages';
import { Screen } from '@/components/ui/Screen';
import { unwrap } from '@/lib/backend/result';
import type { IconName } from '@/lib/look/icons';
import { space, useTheme } from '@/lib/look/theme';
import { formatInboxTime } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import { ACTIVITY_PAGE_SIZE, type ActivityItem, getActivityFeed } from '@/queries/inbox/activity';
import { getProfile } from '@/queries/people/users';
import { useIsChatClosed } from '@/services/chat/chatExtras';

const NO_ACTIVITY = {
  icon: 'notifications-outline',
  title: 'No activity yet',
  body: 'Reactions, mentions, story views and missed calls will appear here',
} as const;

/**
 * The profile is read first because the feed query takes the username as well as the id. This
 * happens again for each page. Without a profile, the username passed on is undefined.
 */
async function readActivity(me: string, before?: string) {
  const profile = await unwrap(getProfile(me));
  return getActivityFeed(me, profile?.username, { before });
}

/** Reactions, mentions, story views and missed calls in one list. */
export function ActivityScreen() {
  const router = useRouter();
  // The assertion adds no check at run time: the screen counts on someone being signed in.
  const me = useMyUserId()!;

  // The first page has no last entry, so it is read without a limit in time. The page size given
  // here has to match what the query returns for a full page, hence the shared constant.
  const activity = usePages(
    ['activity'],
    (last?: ActivityItem) => readActivity(me, last?.timestamp),
    ACTIVITY_PAGE_SIZE,
  );

  // A story goes before a chat if an entry has both. An entry with neither does nothing when
  // tapped. The chat's title is a plain placeholder, as no chat name is looked up here.
  const open = ({ storyId, conversationId: id }: ActivityItem) => {
    if (storyId) router.push({ pathname: '/story-viewers/[storyId]', params: { storyId } });
    else if (id) router.push({ pathname: '/chat/[id]', params: { id, title: 'Chat' } });
  };

  return (
    <Screen>
      <LoadedList
        load={activity}
        failure="Could not load your activity"
        empty={NO_ACTIVITY}
        row={(item: ActivityItem) => <ActivityRow item={item} onPress={() => open(item)} />}
      />
    </Screen>
  );
}

/**
 * Reactions are excluded because their badge shows the emoji itself. The Record type makes a newly
 * added kind a type error here until it gets an icon.
 */
const BADGES: Record<Exclude<ActivityItem['kind'], 'reaction'>, IconName> = {
  mention: 'at',
  story_view: 'eye',
  missed_call: 'call',
};

/**
 * The last line takes whatever kind is left, which is the missed call. A new kind needs its own
 * case above it, or it would read as a call. Any call type other than "video" reads as voice.
 */
function lineOf({ kind, actor, emoji, callType }: ActivityItem): string {
  const name = personName(actor);
  if (kind === 'reaction') return `${name} reacted ${emoji} to your message`;
  if (kind === 'mention') return `${name} mentioned you`;
  if (kind === 'story_view') return `${name} viewed your story`;
  return `Missed ${callType === 'video' ? 'video' : 'voice'} call from ${name}`;
}

function ActivityRow({ item, onPress }: { item: ActivityItem; onPress: () => void }) {
  const theme = useTheme();
  const { kind, actor, emoji, timestamp, conversationId } = item;
  const isChatClosed = useIsChatClosed();
  // A chat behind a closed PIN keeps its words to itself.
  const preview = conversationId && isChatClosed(conversationId) ? '' : item.preview;
  return (
    <Pressable
      onPress={onPress}
      accessibilityRole="button"
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: theme.surfaceMuted }]}
    >
      <View>
        <Avatar url={actor?.avatar_url} name={personName(actor)} size={44} />
        <View
          style={[
            styles.badge,
            {
              borderColor: theme.surface,
              backgroundColor: kind === 'missed_call' ? theme.danger : theme.purple,
            },
          ]}
        >
          {kind === 'reaction' ? (
            <Text style={styles.emoji}>{emoji}</Text>
          ) : (
            <Ionicons name={BADGES[kind]} size={11} color={theme.white} />
          )}
        </View>
      </View>
      <View style={styles.texts}>
        <Text style={[styles.line, { color: theme.text }]} numberOfLines={2}>
          {lineOf(item)}
        </Text>
        {!!preview && (
          <Text style={[styles.preview, { color: theme.textMuted }]} numberOfLines={1}>
            {preview}
          </Text>
        )}
        <Text style={[styles.time, { color: theme.textMuted }]}>{formatInboxTime(timestamp)}</Text>
      </View>
    </Pressable>
  );
}

/**
 * The badge is a circle, as its radius of 11 is half its width of 22. Its border has the surface
 * colour, which sets it off from the avatar it overlaps.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: 10,
  },
  badge: {
    position: 'absolute',
    right: -4,
    bottom: -3,
    width: 22,
    height: 22,
    borderRadius: 11,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  emoji: { fontSize: 10 },
  texts: { flex: 1, gap: 1 },
  line: { fontSize: 15, lineHeight: 20 },
  preview: { fontSize: 13.5, fontStyle: 'italic' },
  time: { fontSize: 12.5 },
});
