/*
 * A header button whose icon and colour tell whether a live chat is open, and whose label and
 * action depend on whether the user is already in it.
 */
import type { StyleProp, ViewStyle } from 'react-native';
import { IconButton } from '@/components/ui/IconButton';
import { callDock } from '@/lib/calls/callDock';
import { useSurfaceColors } from '@/lib/look/theme';
import { useInLiveChat } from '@/services/rooms/openRoom';
import { useLiveRoom } from './useLiveRoom';

export function LiveChatHeaderButton(props: {
  conversationId: string;
  onPress: () => unknown;
  color: string;
  style: StyleProp<ViewStyle>;
}) {
  const { conversationId, onPress, color, style } = props;
  const { success } = useSurfaceColors();
  const live = useLiveRoom(conversationId);
  // Being in it is asked first: the press then expands the dock, and `onPress` is left for joining
  // or starting.
  const isIn = useInLiveChat(conversationId);
  return (
    <IconButton
      icon={live ? 'radio' : 'radio-outline'}
      label={isIn ? 'Open live chat' : live ? 'Join live chat' : 'Start live chat'}
      color={live ? success : color}
      onPress={isIn ? callDock.expand : onPress}
      style={style}
    />
  );
}
