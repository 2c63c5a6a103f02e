/*
 * Shows my profile link as a QR code on a card with my picture and name, and offers to share the
 * link or to scan somebody else's code. The link is built from my user id alone, while the profile
 * read only fills in the words and picture around it.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { Stack, useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { HeaderIcon } from '@/components/ui/IconButton';
import { useLoad } from '@/components/ui/load/useLoad';
import { QrCode } from '@/components/ui/QrCode';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { shareOrCopy } from '@/components/ui/shareOrCopy';
import { unwrap } from '@/lib/backend/result';
import { radius, space, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { appLink } from '@/lib/navigation/links';
import { useMyUserId } from '@/lib/user/session';
import { getProfile } from '@/queries/people/users';

/** A code that leads others to my profile. */
export function MyQrScreen() {
  const router = useRouter();
  const theme = useTheme();
  const { accent } = useSurfaceColors();
  // The screen counts on a signed-in user, since the id goes straight into the query and the link.
  const me = useMyUserId()!;
  // The code leads to the profile also while that can't be read.
  const profile = useLoad(['my-name'], () => unwrap(getProfile(me))).data;

  // For the id 1234 this is the app link to /user/1234, which readCode in scannedCode turns back
  // into that path when another phone scans it.
  const link = appLink(`/user/${me}`);
  const username = profile?.username ?? '';
  // `||` passes over empty text as well as null: a blank display name gives way to the username,
  // and a blank username to "You".
  const name = profile?.display_name || username || 'You';
  // Pushed, so this screen stays below the scanner. The scanner replaces itself with the profile
  // it finds, and going back from there returns here.
  const scan = () => router.push('/scan-qr');
  const share = () => shareOrCopy(`Add me on Vantiro: @${username}\n${link}`);

  return (
    <Screen scroll>
      <Stack.Screen
        options={{
          // The header icon and the button under the card start the same scan.
          headerRight: () => <HeaderIcon icon="scan-outline" label="Scan a code" onPress={scan} />,
        }}
      />
      <LinearGradient
        colors={theme.gradientColors}
        start={theme.gradientStart}
        end={theme.gradientEnd}
        style={styles.frame}
      >
        <View style={[styles.card, { backgroundColor: theme.surface }]}>
          <Avatar url={profile?.avatar_url} name={name} size={72} />
          <Text style={[styles.name, { color: theme.text }]} numberOfLines={1}>
            {name}
          </Text>
          {!!username && <Text style={{ color: accent, fontSize: 15 }}>@{username}</Text>}
          <View style={styles.code}>
            <QrCode value={link} />
          </View>
        </View>
      </LinearGradient>
      <Text style={[styles.hint, { color: theme.textMuted }]}>
        Have a friend scan this code to open your profile and start a chat.
      </Text>
      <Button icon="scan-outline" label="Scan a code instead" kind="secondary" onPress={scan} />
      <Row icon="share-social-outline" title="Share my username" onPress={share} />
    </Screen>
  );
}

/**
 * The frame's padding of 3 lets the gradient show as a thin border around the card. The card's
 * radius is 2 smaller so that its corners follow the curve of the frame.
 */
const styles = StyleSheet.create({
  frame: { borderRadius: radius.l, padding: 3, marginTop: space.xl },
  card: { borderRadius: radius.l - 2, alignItems: 'center', gap: 4, paddingVertical: space.xl },
  name: { fontSize: 20, fontWeight: '700', marginTop: space.s, paddingHorizontal: space.l },
  code: { marginTop: space.l },
  hint: { fontSize: 14, textAlign: 'center', marginVertical: space.l },
});
