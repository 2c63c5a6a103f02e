import { Stack, useLocalSearchParams } from 'expo-router';
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { ChatScreen } from '@/components/chat/ChatScreen';
import type { ChatParams } from '@/components/chat/chatStore';
import { getCurrentUser } from '@/lib/session';
import { useTheme } from '@/lib/theme';
import { getChatKind } from '@/queries/chatFacts';

/** Finds out what kind of chat it is, unless whoever opened it knew. */
export default function ChatRoute() {
  const params = useLocalSearchParams<ChatParams>();
  const theme = useTheme();
  const isKnown = !!params.otherUserId || !!params.convType;
  const [found, setFound] = useState<Partial<ChatParams> & { id?: string }>({});

  useEffect(() => {
    if (isKnown) return;
    let gone = false;
    const find = async () => {
      const { data } = await getCurrentUser();
      const kind = await getChatKind(params.id, data.user?.id ?? null);
      return { convType: kind?.type ?? 'group', otherUserId: kind?.partner ?? undefined };
    };
    find()
      .catch(() => ({}))
      .then((kind) => !gone && setFound({ id: params.id, ...kind }));
    return () => {
      gone = true;
    };
  }, [params.id, isKnown]);

  const isReady = isKnown || found.id === params.id;
  return (
    <View style={{ flex: 1, backgroundColor: theme.surface }}>
      <Stack.Screen options={{ headerShown: false }} />
      {isReady && <ChatScreen key={params.id} {...params} {...(isKnown ? {} : found)} id={params.id} />}
    </View>
  );
}
