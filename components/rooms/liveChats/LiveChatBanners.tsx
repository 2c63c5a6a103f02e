/*
 * Chooses one of three things to show above a conversation: an empty slot for the dock when the
 * user is in the live chat, a banner to join an open one, or the banner for the next planned one.
 * A single watcher here reloads what is loaded under the chat's key, which also serves other users
 * of `useLiveRoom`. The slot reports its place on screen to `callDock`, and the join banner loads
 * its own headcount and faces.
 */
import { useFocusEffect } from 'expo-router';
import { type ComponentRef, useCallback, useEffect, useRef } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Line } from '@/components/ui/display/layout';
import { reloadAll } from '@/components/ui/load/loads';
import { useLoad } from '@/components/ui/load/useLoad';
import { callDock, useDockedHeight } from '@/lib/calls/callDock';
import { personName } from '@/lib/user/personName';
import { getUsersByIds } from '@/queries/people/people';
import { getRoomHeadcount, type VoiceRoomRow, watchLiveChat } from '@/queries/rooms/liveChats';
import { watchRoom } from '@/queries/rooms/rooms';
import { useInLiveChat } from '@/services/rooms/openRoom';
import { Banner } from './Banner';
import { ScheduledRoomBanner } from './ScheduledRoomBanner';
import { liveChatKey, useLiveRoom } from './useLiveRoom';

/** Above a group's messages: the live chat that I am in, or the one that is on, or the next one planned. */
export function LiveChatBanners({
  conversationId,
  isAdmin,
  onJoin,
}: {
  conversationId: string;
  isAdmin: boolean;
  onJoin: (planId?: string) => unknown;
}) {
  const live = useLiveRoom(conversationId);
  const isIn = useInLiveChat(conversationId);
  // Runs whichever banner is shown, since a change may be what swaps one for another. The returned
  // function ends the watch when the conversation changes.
  useEffect(
    () => watchLiveChat(conversationId, () => reloadAll(liveChatKey(conversationId))),
    [conversationId],
  );
  if (isIn) return <LiveChatSlot conversationId={conversationId} />;
  // The key remounts the banner for another room, so nothing kept for the old one carries over.
  if (live) return <LiveChatBanner key={live.id} live={live} onJoin={onJoin} />;
  return <ScheduledRoomBanner conversationId={conversationId} isAdmin={isAdmin} onStart={onJoin} />;
}

/** Keeps room free for the dock, which draws the live chat there for as long as this chat is in front. */
function LiveChatSlot({ conversationId }: { conversationId: string }) {
  const slot = useRef<ComponentRef<typeof View>>(null);
  // A ref and not state, because the measuring callback has to read the value at the time it runs.
  const isInFront = useRef(false);
  const height = useDockedHeight();
  const { width } = useWindowDimensions();
  const report = () =>
    slot.current?.measureInWindow((x, y, w, h) => {
      // Measuring answers later, perhaps after the screen has lost focus. Without this check a
      // late answer would set the slot again after it was cleared. A width of 0 means there is no
      // layout to report yet.
      if (isInFront.current && w) callDock.setSlot({ key: conversationId, x, y, w, h });
    });
  useFocusEffect(
    useCallback(() => {
      // Set before `report`, which would otherwise drop its own measurement. The window width is a
      // dependency so that turning the device measures again.
      isInFront.current = true;
      report();
      return () => {
        isInFront.current = false;
        callDock.clearSlot(conversationId);
      };
    }, [conversationId, width]),
  );
  return <View ref={slot} collapsable={false} onLayout={report} style={{ height }} />;
}

async function getHead(roomId: string) {
  const { count, userIds } = await getRoomHeadcount(roomId);
  const people = await getUsersByIds(userIds);
  // Keeps the order of `userIds` and leaves out ids without a profile: a, b, c with b not found
  // gives the faces a and c. The count comes from the headcount, so it can be higher than the
  // number of faces.
  return { count, faces: userIds.flatMap((id) => people[id] ?? []) };
}

function LiveChatBanner({ live, onJoin }: { live: VoiceRoomRow; onJoin: () => unknown }) {
  const head = useLoad(['room-head', live.id], () => getHead(live.id));
  // Live changes to this room reload only the count and faces.
  useEffect(() => watchRoom('vrhead', live.id, head.reload), [live.id]);
  return (
    <Banner
      icon="radio"
      title={live.title || 'Live chat'}
      text={head.data?.count ? `${head.data.count} in it` : 'On now'}
    >
      <Line style={styles.faces}>
        {head.data?.faces.map((person) => (
          <View key={person.id} style={styles.face}>
            <Avatar url={person.avatar_url} name={personName(person, '')} size={28} />
          </View>
        ))}
      </Line>
      <Button small label="Join" onPress={onJoin} />
    </Banner>
  );
}

const styles = StyleSheet.create({
  faces: { gap: 0 },
  face: { marginLeft: -8 },
});
