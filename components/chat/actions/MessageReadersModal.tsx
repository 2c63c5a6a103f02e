/*
 * Tells who has read a message, in one of two forms. With dm given, nothing is loaded: two rows
 * show when the message was sent and whether the partner's last reading reaches that far. Without
 * it the readers are loaded for the conversation, the time and the sender, and listed one per row.
 * Both forms write their times through readAtLabel.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { unwrap } from '@/lib/backend/result';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate, formatClock, isNewDay } from '@/lib/time/time';
import { personName } from '@/lib/user/personName';
import { getMessageReaders, type MessageReaderRow } from '@/queries/chat/readMarks';

/** What a direct chat knows about its partner's reading. */
interface DmReadInfo {
  partnerLastRead: string | null;
  /**
   * Matters only while the message doesn't count as read; a known reading is shown even if this is
   * true.
   */
  receiptsOff: boolean;
}

/** "today at 09:41" */
function readAtLabel(iso: string, now = new Date()): string {
  const at = new Date(iso);
  // Counted in calendar days and not as 24 hours back, so a change of clocks can't skip a day. Day
  // 0 rolls over: on 1 March this gives the last day of February.
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  // The nearest day wins. Seen from 2 January 2026, a reading on 1 January is "yesterday", while
  // one on 30 December 2025 falls through to the date, with true passed because the years differ.
  const day = !isNewDay(now.toISOString(), iso)
    ? 'today'
    : !isNewDay(yesterday.toISOString(), iso)
      ? 'yesterday'
      : formatCalendarDate(at, at.getFullYear() !== now.getFullYear());
  return `${day} at ${formatClock(at)}`;
}

interface MessageReadersModalProps {
  visible: boolean;
  onClose: () => void;
  conversationId: string;
  messageCreatedAt: string | null;
  senderId: string | null;
  /**
   * Its presence alone picks the direct chat form and switches the loading of readers off.
   */
  dm?: DmReadInfo | null;
}

/** Who has read a message; in a direct chat when the other person did. */
export function MessageReadersModal(props: MessageReadersModalProps) {
  const { visible, onClose, conversationId, messageCreatedAt: sentAt, senderId, dm } = props;
  const colors = useSurfaceColors();
  // Time and sender are asserted in the loader because enabled lets it run only when both are
  // there.
  const readers = useLoad(
    ['readers', conversationId, sentAt, senderId],
    () => unwrap(getMessageReaders(conversationId, sentAt!, senderId!)),
    { enabled: visible && !dm && !!sentAt && !!senderId },
  );
  // Undefined until the readers have come, which is not the same as none: the title goes from
  // "Read by…" to "Read by 0 people", "Read by 1 person" or "Read by 2 people".
  const count = readers.data?.length;
  const title = dm
    ? 'Message info'
    : count === undefined
      ? 'Read by…'
      : `Read by ${count} ${count === 1 ? 'person' : 'people'}`;
  const readAt = dm?.partnerLastRead;
  // The times are compared as text. That puts ISO strings in the right order only while both are
  // written alike, with the same offset and precision. Equal times count as read, and a missing
  // one as not read.
  const wasRead = !!readAt && !!sentAt && readAt >= sentAt;
  return (
    <Sheet visible={visible} onClose={onClose} style={styles.sheet}>
      <SheetTitle title={title} />
      {dm ? (
        <>
          <InfoRow
            icon="checkmark"
            color={colors.muted}
            label="Sent"
            value={sentAt ? readAtLabel(sentAt) : ''}
          />
          <InfoRow
            icon="checkmark-done"
            color={wasRead ? colors.accent : colors.muted}
            label="Read"
            value={wasRead ? readAtLabel(readAt) : dm.receiptsOff ? 'Read receipts are off' : 'Not yet'}
          />
        </>
      ) : (
        <Loaded load={readers} failure="Could not load who has read it">
          {(rows) => (
            <FlatList
              data={rows}
              keyExtractor={(reader) => reader.user_id}
              renderItem={({ item }) => <Reader reader={item} />}
              ListEmptyComponent={
                <Text style={[styles.empty, { color: colors.muted }]}>No one has read this yet</Text>
              }
              style={styles.list}
            />
          )}
        </Loaded>
      )}
    </Sheet>
  );
}

/**
 * The user record may be missing; the row then stays, named "Unknown" and without a picture
 * address.
 */
function Reader({ reader }: { reader: MessageReaderRow }) {
  const colors = useSurfaceColors();
  const name = personName(reader.users, 'Unknown');
  return (
    <View style={styles.row}>
      <Avatar url={reader.users?.avatar_url} name={name} size={40} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={[styles.name, { color: colors.text }]}>
          {name}
        </Text>
        {!!reader.last_read_at && (
          <Text
            style={[type.small, { color: colors.muted }]}
          >{`Read ${readAtLabel(reader.last_read_at)}`}</Text>
        )}
      </View>
    </View>
  );
}

/**
 * The icon's colour comes from the caller, since only there is it known whether the message was
 * read.
 */
function InfoRow(props: {
  icon: 'checkmark' | 'checkmark-done';
  color: string;
  label: string;
  value: string;
}) {
  const colors = useSurfaceColors();
  return (
    <View style={styles.row}>
      <Ionicons name={props.icon} size={22} color={props.color} />
      <Text style={[styles.name, { color: colors.text }]}>{props.label}</Text>
      <Text style={[styles.value, { color: colors.muted }]}>{props.value}</Text>
    </View>
  );
}

/**
 * The list may shrink but not grow, so a few readers keep the sheet low and many scroll within its
 * 70%.
 */
const styles = StyleSheet.create({
  sheet: { maxHeight: '70%' },
  list: { flexGrow: 0, flexShrink: 1 },
  empty: { ...type.body, textAlign: 'center', paddingVertical: space.xl },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 52,
    paddingHorizontal: space.l,
    paddingVertical: 6,
  },
  texts: { flex: 1 },
  name: { ...type.row, fontWeight: '600' },
  value: { ...type.body, flex: 1, textAlign: 'right' },
});
