import { Stack, useLocalSearchParams, useRouter } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { MediaViewer } from '@/components/message/media/MediaViewer';

/** A second to begin at; anything that isn't a number counts as none. */
function secondOf(text?: string): number | null {
  const second = text ? Number(text) : Number.NaN;
  return Number.isFinite(second) ? Math.max(0, second) : null;
}

type Params = { uri?: string; type?: string; title?: string; protect?: string; t?: string };

export default function MediaViewerScreen() {
  const router = useRouter();
  const { uri, type, title, protect, t } = useLocalSearchParams<Params>();
  return (
    <>
      <Stack.Screen options={{ headerShown: false }} />
      <StatusBar style="light" />
      <MediaViewer
        uri={uri}
        isVideo={type === 'video'}
        title={title}
        isProtected={protect === '1'}
        startAt={secondOf(t)}
        onClose={() => (router.canGoBack() ? router.back() : router.replace('/'))}
      />
    </>
  );
}
