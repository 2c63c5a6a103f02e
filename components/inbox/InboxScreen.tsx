import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { FlatList } from 'react-native';
import { EmptyState } from '@/components/ui/EmptyState';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { onInboxChanged } from '@/lib/chatEvents';
import { useLatest } from '@/lib/latest';
import { getCurrentUser } from '@/lib/session';
import { getConvDisplayName, getInboxOrNull, type InboxItem } from '@/queries/conversations';

/** The home list of chats. */
export function InboxScreen() {
  const router = useRouter();
  const requests = useLatest();
  const [me, setMe] = useState('');
  const [items, setItems] = useState<InboxItem[] | null>(null);

  const load = useCallback(async () => {
    const isLatest = requests.start();
    const { data } = await getCurrentUser();
    const userId = data.user?.id;
    if (!userId) return;
    const found = await getInboxOrNull(userId);
    if (!isLatest()) return;
    setMe(userId);
    if (found) setItems(found);
  }, [requests]);

  useFocusEffect(
    useCallback(() => {
      load();
    }, [load]),
  );
  useEffect(() => onInboxChanged(load), [load]);

  return (
    <Screen>
      <FlatList
        data={items ?? []}
        keyExtractor={(item) => item.conversation.id}
        ListEmptyComponent={items ? <EmptyState icon="chatbubbles-outline" title="No chats yet" /> : undefined}
        renderItem={({ item }) => (
          <Row
            title={getConvDisplayName(item.conversation, me)}
            subtitle={item.conversation.last_message_preview ?? undefined}
            onPress={() => router.push(`/chat/${item.conversation.id}` as never)}
          />
        )}
      />
    </Screen>
  );
}
