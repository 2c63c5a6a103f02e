/*
 * Turns the parameters of the route into a `MediaViewer`. The media comes either as a plain `uri`
 * or as a `held` key, which is looked up once, then dropped, and marks the media as protected.
 * With a `chat` the viewer is wrapped in that chat's lock.
 */
import { Stack, useLocalSearchParams } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { useEffect, useState } from 'react';
import { ChatLock } from '@/components/chat/lock/ChatLock';
import { MediaViewer } from '@/components/message/media/MediaViewer';
import { dropHeldMedia, heldMedia } from '@/lib/media/viewerRoute';
import { leave } from '@/lib/navigation/leave';

/** A second to begin at; anything that isn't a number counts as none. */
function secondOf(text?: string): number | null {
  // "12.5" gives 12.5 and "-3" gives 0; "abc", "Infinity" and an empty or absent text give null.
  const second = text ? Number(text) : Number.NaN;
  return Number.isFinite(second) ? Math.max(0, second) : null;
}

type Params = { uri?: string; held?: string; chat?: string; type?: string; title?: string; t?: string };

export function MediaViewerScreen() {
  const { uri, held, chat, type, title, t } = useLocalSearchParams<Params>();
  // Read in the initializer, during the first render and so before the effect drops the entry.
  // Later renders use the copy in the state.
  const [heldUri] = useState(() => held && heldMedia(held));
  // From here on only this screen knows it.
  useEffect(() => void (held && dropHeldMedia(held)), [held]);
  const viewer = (
    <MediaViewer
      uri={held ? heldUri : uri}
      isVideo={type === 'video'}
      title={title}
      isProtected={!!held}
      startAt={secondOf(t)}
      onClose={() => leave('/')}
    />
  );
  return (
    <>
      <Stack.Screen options={{ headerShown: false }} />
      <StatusBar style="light" />
      {chat ? (
        <ChatLock conversationId={chat} title={title}>
          {viewer}
        </ChatLock>
      ) : (
        viewer
      )}
    </>
  );
}
