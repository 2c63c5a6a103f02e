/*
 * Shows a shared contact as a card. A tap on it opens the person's profile when the contact
 * carries a user id. On messages from others a second button beneath saves the contact to the
 * phone, and speaks up only when that fails.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { Pressable, StyleSheet, Text } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import type { SharedContact } from '@/lib/chat/sharedContent';
import { saveToPhoneContacts } from '@/lib/device/saveToPhoneContacts';
import { showAlert } from '@/lib/feedback/alerts';
import { useCardColors } from '@/lib/look/cardColors';
import { useTheme } from '@/lib/look/theme';
import { CardRow } from './CardRow';

export function ContactBubble({ contact, isMine }: { contact: SharedContact; isMine: boolean }) {
  const router = useRouter();
  const theme = useTheme();
  const { accent } = useCardColors(isMine);
  const { name, phone, username, user_id: userId, avatar_url: avatar } = contact;

  // A truthy result ends in silence; a falsy one is answered with a hint about the permission.
  const save = async () => {
    if (await saveToPhoneContacts({ name, phone, username, userId })) return;
    showAlert('Could not save', 'Allow Vantiro to use your contacts, then try again.');
  };

  // A username goes before a phone number, and with neither the second line is left out. Without a
  // user id `onPress` is undefined, which makes `CardRow` disable its row; "Save contact" still
  // works, because children lie outside that row.
  return (
    <CardRow
      picture={<Avatar url={avatar} name={name} size={44} />}
      title={name}
      subtitle={username ? `@${username}` : (phone ?? undefined)}
      icon="person-outline"
      isMine={isMine}
      onPress={
        userId ? () => router.push({ pathname: '/(app)/user/[id]', params: { id: userId } }) : undefined
      }
    >
      {!isMine && (
        <Pressable
          style={[styles.save, { borderTopColor: theme.divider }]}
          onPress={save}
          accessibilityRole="button"
          accessibilityLabel={`Save ${name} to your phone contacts`}
        >
          <Ionicons name="person-add-outline" size={15} color={accent} />
          <Text style={[styles.saveText, { color: accent }]}>Save contact</Text>
        </Pressable>
      )}
    </CardRow>
  );
}

/**
 * No width is set, so the button spans the card and its top border looks like a divider.
 */
const styles = StyleSheet.create({
  save: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  saveText: { fontSize: 14, fontWeight: '600' },
});
