/*
 * Draws up to two member avatars within one square, the second overlapping the first at the lower
 * right, or a single full avatar when there is no second member.
 */
import { StyleSheet, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { radius, useTheme } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import type { ConversationMember } from '@/queries/chat/conversations';

const FIRST = '#10B981';
const SECOND = '#3B82F6';

/** Two members stand for a group without a picture, the others before me. */
export function GroupAvatarStack(props: {
  members: ConversationMember[];
  currentUserId: string;
  size?: number;
}) {
  const { members, currentUserId, size = 52 } = props;
  const { surface } = useTheme();
  const [first, second] = [
    ...members.filter((member) => member.user_id !== currentUserId),
    ...members.filter((member) => member.user_id === currentUserId),
  ];
  const face = (member: ConversationMember | undefined, width: number, color: string) => (
    <Avatar
      url={member?.users?.avatar_url}
      name={personName(member?.users, '?')}
      size={width}
      color={color}
    />
  );
  // Also covers an empty list, where `face` gets no member and "?" is the fallback name.
  if (!second) return face(first, size, FIRST);
  // For 54 this is 33; the second is drawn at 29, and its border of 2 on each side makes it 33
  // again.
  const part = Math.round(size * 0.62);
  return (
    <View style={{ width: size, height: size }}>
      {face(first, part, FIRST)}
      <View style={[styles.second, { borderColor: surface }]}>{face(second, part - 4, SECOND)}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  second: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    borderWidth: 2,
    borderRadius: radius.full,
  },
});
