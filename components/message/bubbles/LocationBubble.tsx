/*
 * Draws places in a chat: a fixed one, or a live share that follows somebody. The live card merges
 * the share, looked up by its id, with the place kept in the message, and prefers the share
 * wherever it has a value. Its texts depend on the clock, so it redraws itself at intervals. While
 * a share runs, its sender also gets a button to end it.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';
import { confirmStopSharing } from '@/components/interactive/confirmStopSharing';
import { useWrite } from '@/components/ui/load/useWrite';
import { ago, type SharedLocation } from '@/lib/chat/sharedContent';
import { touch } from '@/lib/look/a11y';
import { type } from '@/lib/look/theme';
import { openMaps } from '@/lib/navigation/openMaps';
import { formatClock } from '@/lib/time/time';
import {
  isShareActive,
  type LiveLocationShare,
  stopSharing,
  useLiveShare,
} from '@/queries/interactive/liveLocation';
import { BadgeIcon, CardRow } from './CardRow';

/**
 * Half a minute, in milliseconds. "Updated" and the end of a share must move on even when no new
 * data arrives.
 */
const REDRAW_MS = 30_000;
/**
 * Both the title of a running share and the name handed to the map.
 */
const LIVE = 'Live location';

/** A place that somebody sent. */
export function LocationBubble({ location, isMine }: { location: SharedLocation; isMine: boolean }) {
  // The map gets these numbers unrounded; only the text is cut to five decimals.
  const { lat, lng } = location;
  const label = location.label || 'Shared location';
  return (
    <CardRow
      picture={<BadgeIcon icon="location" isMine={isMine} />}
      title={label}
      // Where it doesn't fit, it breaks between its parts and never inside a number.
      subtitle={`${lat.toFixed(5)}, ${lng.toFixed(5)}\u00A0· Open\u00A0in\u00A0Maps`}
      subtitleLines={3}
      icon="open-outline"
      isMine={isMine}
      onPress={() => openMaps(lat, lng, label)}
    />
  );
}

/** What the card of a live share says. Until the share is known, the message tells when it was to end. */
function liveLocationCard(share: LiveLocationShare | null, message: SharedLocation, now = Date.now()) {
  // The share's own end goes before the one in the message, which may be all there is at first.
  const end = share?.expires_at ?? message.until;
  // A known share decides for itself. Without one the message needs an end that lies in the
  // future; with no end at all it counts as over.
  const isLive = share ? isShareActive(share) : !!end && Date.parse(end) > now;
  const updated = ago(share?.last_update_at, now);
  const until = end ? ` · until ${formatClock(new Date(end))}` : '';
  // The backend forgets the last place soon after the end; the message still knows the first.
  const last = share?.current_lat === null ? ' · shows where it began' : updated && ` · last seen ${updated}`;
  // With no share and an end an hour away, the status is "Live · until" and the clock time. `??`
  // falls back to the message's place only for a missing coordinate, so a latitude of 0 is kept.
  return {
    isLive,
    title: isLive ? LIVE : 'Live location ended',
    status: isLive ? `${updated ? `Updated ${updated}` : 'Live'}${until}` : `Ended${last}`,
    lat: share?.current_lat ?? message.lat,
    lng: share?.current_lng ?? message.lng,
  };
}

/** Where somebody is, for as long as they show it. */
export function LiveLocationBubble(props: {
  /** Without it the chat of the screen around it. */
  conversationId?: string;
  shareId: string;
  /** The place as the message tells it. */
  fallback: SharedLocation;
  isMine: boolean;
}) {
  const { shareId, fallback, isMine } = props;
  const { id } = useLocalSearchParams<{ id?: string }>();
  // A chat given by the caller goes before the one in the route.
  const share = useLiveShare(props.conversationId ?? id, shareId);
  const [, redraw] = useState(0);
  // Set once for the life of the bubble, and cleared when it goes.
  useEffect(() => {
    const timer = setInterval(() => redraw((count) => count + 1), REDRAW_MS);
    return () => clearInterval(timer);
  }, []);
  // Runs on each render with a fresh `Date.now()`, which is why a bare redraw is enough to update
  // the texts.
  const { isLive, title, status, lat, lng } = liveLocationCard(share, fallback);
  // The card still opens the map after the end, at the last place known. The stop button is a
  // child, so pressing it doesn't open the map.
  return (
    <CardRow
      picture={
        <BadgeIcon
          icon={isLive ? 'navigate' : 'location-outline'}
          isMine={isMine}
          dot={isLive ? '#22C55E' : undefined}
        />
      }
      title={title}
      subtitle={status}
      subtitleLines={2}
      icon="open-outline"
      isMine={isMine}
      label={`Live location, ${isLive ? 'sharing now' : 'ended'}. Open in maps`}
      onPress={() => openMaps(lat, lng, LIVE)}
    >
      {isMine && isLive && <StopSharing shareId={shareId} />}
    </CardRow>
  );
}

/**
 * Nothing is sent before the user confirms, and `busy` blocks a second press while the request
 * runs. The button disappears once the share counts as ended.
 */
function StopSharing({ shareId }: { shareId: string }) {
  const { write, busy } = useWrite();
  const stop = async () => {
    if (await confirmStopSharing()) write('Could not stop sharing', () => stopSharing(shareId));
  };
  return (
    <Pressable
      onPress={stop}
      disabled={busy}
      hitSlop={touch(6)}
      accessibilityRole="button"
      aria-busy={busy}
      style={[styles.stop, busy && { opacity: 0.6 }]}
    >
      <Ionicons name="stop-circle-outline" size={16} color="#FFFFFF" />
      <Text style={styles.stopText}>{busy ? 'Stopping…' : 'Stop sharing'}</Text>
    </Pressable>
  );
}

/**
 * The stop button needs no theme colours, as it appears only on the sender's own bubble.
 */
const styles = StyleSheet.create({
  stop: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: 6,
    borderRadius: 16,
    marginBottom: 10,
    paddingHorizontal: 14,
    paddingVertical: 6,
    backgroundColor: 'rgba(0,0,0,0.3)',
  },
  stopText: { ...type.small, fontWeight: '600', color: '#FFFFFF' },
});
