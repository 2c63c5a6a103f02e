/*
 * Draws a shared file, link or voice message as one row of a list. Files and links fill a common
 * pressable layout with their own picture, title and detail lines, while a voice message has a
 * layout of its own, since it holds a player and a button. The rows keep no state: the caller
 * hands in the item and what a press or long press does, and the row turns these into texts,
 * labels and handlers. Dates go through shortDate, so they read the same in the three kinds of
 * row.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { shortDate } from '@/components/chat/sharedMedia/sharedMediaRows';
import { AudioBubble } from '@/components/message/bubbles/AudioBubble';
import { IconButton } from '@/components/ui/IconButton';
import { Picture } from '@/components/ui/pictures/Picture';
import { a11yHint } from '@/lib/look/a11y';
import { radius, space, type, useTheme } from '@/lib/look/theme';
import { fileIcon } from '@/lib/media/fileIcon';
import { getPrefs } from '@/lib/settings/prefs';
import { hostOf } from '@/lib/text/hostOf';
import type { SharedMediaItem } from '@/queries/chat/sharedMedia';
import { useLinkPreview } from '@/queries/message/linkPreviews';

interface Presses {
  /**
   * May be left out: the row then still answers a long press.
   */
  onPress?: () => void;
  onLongPress: () => void;
}

function ItemRow(
  props: Presses & {
    role: 'button' | 'link';
    /**
     * A screen reader reads this in place of the texts inside the row, so it has to carry what
     * matters in them, such as that a file is protected.
     */
    label: string;
    picture: ReactNode;
    title: string;
    /**
     * Limits the title only: a file name may wrap to a second line, a link's title is cut after
     * one.
     */
    lines: number;
    children: ReactNode;
    end?: ReactNode;
  },
) {
  const theme = useTheme();
  return (
    <Pressable
      accessibilityRole={props.role}
      accessibilityLabel={props.label}
      accessibilityHint={a11yHint('Press and hold for more')}
      delayLongPress={350}
      onPress={props.onPress}
      onLongPress={props.onLongPress}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: theme.surfaceMuted }]}
    >
      {props.picture}
      <View style={styles.texts}>
        <Text numberOfLines={props.lines} style={[styles.title, { color: theme.text }]}>
          {props.title}
        </Text>
        {props.children}
      </View>
      {props.end}
    </Pressable>
  );
}

/**
 * `locked` changes the label, the detail line and the icon at the end, but the press handlers are
 * passed on as they are. What a press on a protected file does is thus up to the caller.
 */
export function FileRow({ item, locked, ...presses }: Presses & { item: SharedMediaItem; locked: boolean }) {
  const theme = useTheme();
  // Can be null or empty. The row then says "File", and for null fileIcon gives the plain document
  // icon.
  const name = item.media_name;
  return (
    <ItemRow
      {...presses}
      role="button"
      label={locked ? `${name || 'File'}, protected file` : `Open ${name || 'file'}`}
      title={name || 'File'}
      lines={2}
      picture={
        <View style={[styles.picture, { backgroundColor: theme.purpleTint }]}>
          <Ionicons name={fileIcon(name)} size={23} color={theme.ink} />
        </View>
      }
      end={locked && <Ionicons name="lock-closed" size={17} color={theme.textMuted} />}
    >
      <Text style={[type.small, { color: theme.textMuted }]}>
        {`${locked ? 'Protected · ' : ''}${shortDate(item.created_at)}`}
      </Text>
    </ItemRow>
  );
}

export function LinkRow({ item, url, ...presses }: Presses & { item: SharedMediaItem; url: string }) {
  const theme = useTheme();
  const { hide_link_previews: hides, allow_external_link_unfurls: fetches } = getPrefs();
  // With previews hidden the hook gets null in place of the address. A fetch preference that was
  // never set counts as allowed, because only an explicit false turns it off.
  const { preview } = useLinkPreview(hides ? null : url, fetches !== false);
  const found = preview?.ok ? preview : null;
  const host = hostOf(url);
  const title = found?.title || host;
  return (
    <ItemRow
      {...presses}
      role="link"
      label={`${title}, ${host}`}
      title={title}
      lines={1}
      picture={
        found?.image_url ? (
          <Picture url={found.image_url} alt="" style={styles.picture} />
        ) : (
          <View style={[styles.picture, { backgroundColor: theme.purpleTint }]}>
            <Text style={[type.title, { color: theme.ink }]}>{host[0]?.toUpperCase()}</Text>
          </View>
        )
      }
    >
      <Text numberOfLines={1} style={[type.small, { color: theme.ink }]}>
        {url}
      </Text>
      <Text style={[type.caption, { color: theme.textMuted }]}>{shortDate(item.created_at)}</Text>
    </ItemRow>
  );
}

/**
 * The outer Pressable takes only the long press, which leaves plain taps to the player and to the
 * "Show in chat" button inside it.
 */
export function VoiceRow(props: {
  item: SharedMediaItem;
  isMine: boolean;
  onShow: () => void;
  onLongPress: () => void;
}) {
  // `isMine` only puts "You · " before the date. The bubble gets false for either sender, so that
  // text is what tells them apart here.
  const { item, isMine, onShow, onLongPress } = props;
  const theme = useTheme();
  return (
    <Pressable
      accessibilityHint={a11yHint('Press and hold for more')}
      delayLongPress={350}
      onLongPress={onLongPress}
      style={styles.voice}
    >
      <AudioBubble uri={item.media_url ?? ''} messageId={item.id} isMine={false} />
      <View style={styles.voiceLine}>
        <Text style={[type.small, styles.texts, { color: theme.textMuted }]}>
          {`${isMine ? 'You · ' : ''}${shortDate(item.created_at)}`}
        </Text>
        <IconButton
          icon="chatbubble-outline"
          label="Show in chat"
          size={19}
          color={theme.ink}
          onPress={onShow}
        />
      </View>
    </Pressable>
  );
}

/**
 * `texts` takes the width left beside its neighbours. This keeps a long title from pushing the
 * lock icon out of the row, and moves the voice row's button to the far edge.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 64,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
  },
  picture: {
    width: 46,
    height: 46,
    borderRadius: radius.s,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1 },
  title: { ...type.body, fontWeight: '600' },
  voice: { paddingHorizontal: space.l, paddingVertical: space.s, gap: space.xs },
  voiceLine: { flexDirection: 'row', alignItems: 'center' },
});
