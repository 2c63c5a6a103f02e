/*
 * Shows one invite link as a QR code and as text, with buttons to copy and share it. The address
 * is derived from the token at each render, so the code, the text and the copied link agree. The
 * one piece of state is the short 'Copied' feedback on the button, which an effect takes back.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { DialogButton, DialogCard, DialogLayer } from '@/components/ui/Dialog';
import { QrCode } from '@/components/ui/QrCode';
import { shareOrCopy } from '@/components/ui/shareOrCopy';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { copyText } from '@/platform/clipboard';
import { inviteText, inviteUrlForToken } from '@/queries/groups/invites';

const COPIED_MS = 1500;

/** An invite link as a code for other phones, with the ways to hand it on. */
export function InviteQrModal(props: {
  visible: boolean;
  onClose: () => void;
  /**
   * Null draws nothing, so the dialog can stay mounted while no link is chosen.
   */
  token: string | null;
  groupName: string;
  /** Which of several links it is. */
  linkName?: string | null;
}) {
  const { visible, onClose, token, groupName, linkName } = props;
  const colors = useSurfaceColors();
  const [copied, setCopied] = useState(false);

  // Pressing Copy again while 'Copied' shows does not restart the timer, because the state stays
  // true: copies at 0 and 1000 ms still revert at 1500 ms.
  useEffect(() => {
    if (!copied) return;
    // The third argument is passed on to `setCopied`, so the timer calls `setCopied(false)`.
    const timer = setTimeout(setCopied, COPIED_MS, false);
    // Stops the timer when the dialog is unmounted before it has run out.
    return () => clearTimeout(timer);
  }, [copied]);

  // Has to stay below the hooks, which must run in the same order at every render, with or without
  // a token.
  if (!token) return null;
  const link = inviteUrlForToken(token);
  return (
    <DialogLayer visible={visible} onDismiss={onClose}>
      <DialogCard style={styles.card}>
        <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
          Invite to {groupName}
        </Text>
        {!!linkName && <Text style={[type.small, { color: colors.muted }]}>{linkName}</Text>}
        <QrCode value={link} />
        <Text selectable numberOfLines={2} style={[styles.link, { color: colors.muted }]}>
          {link}
        </Text>
        <View style={styles.buttons}>
          <DialogButton
            icon={copied ? 'checkmark' : 'copy-outline'}
            label={copied ? 'Copied' : 'Copy'}
            onPress={() => copyText(link).then(setCopied)}
            style={styles.half}
          />
          <DialogButton
            icon="share-social-outline"
            label="Share"
            onPress={() => shareOrCopy(inviteText(groupName, token))}
            style={styles.half}
          />
        </View>
        <DialogButton kind="cancel" label="Close" onPress={onClose} style={styles.wide} />
      </DialogCard>
    </DialogLayer>
  );
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: space.m },
  title: { ...type.title, fontWeight: '700', textAlign: 'center' },
  link: { ...type.small, textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: space.s, width: '100%' },
  half: { flex: 1 },
  wide: { width: '100%' },
});
