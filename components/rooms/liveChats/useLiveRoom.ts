import { useLoad } from '@/components/ui/load/useLoad';
import { getActiveRoomForConversation } from '@/queries/rooms/liveChats';

/** The key of all that is loaded about a chat's live chats begins with this. */
export const liveChatKey = (conversationId: string) => ['live-chat', conversationId];

/** A chat's open room. `LiveChatBanners` keeps it fresh. */
export const useLiveRoom = (conversationId: string) =>
  useLoad([...liveChatKey(conversationId), 'room'], () => getActiveRoomForConversation(conversationId)).data;
