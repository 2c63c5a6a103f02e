/*
 * Gives the tour its working controls: one picks and uploads a profile photo, the others ask for
 * notifications and contacts. They share one button, which takes its label, icon and disabled
 * state from the caller. Results are kept in local state, so they show in the button but aren't
 * reported to the tour.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import { useBusy } from '@/components/ui/useBusy';
import { showAlert } from '@/lib/feedback/alerts';
import type { IconName } from '@/lib/look/icons';
import { radius, space, theme, type } from '@/lib/look/theme';
import { peekMyUserId } from '@/lib/user/session';
import { askForContacts, hasContacts } from '@/platform/contacts';
import { pickMedia } from '@/platform/mediaPicker';
import { setAvatar } from '@/queries/people/users';
import { uploadChatMedia } from '@/queries/upload';
import { registerPushToken, requestNotificationPermissions } from '@/services/notifications/notifications';

/** Chooses the profile photo; it counts at once. */
export function PhotoAction() {
  // Set only once the profile took the new url, so a failed attempt leaves the preview as it was.
  const [photo, setPhoto] = useState<string | null>(null);
  const [busy, run] = useBusy();

  const pickAvatar = () =>
    run(async () => {
      // Failures come in two forms, thrown or handed back in a result, and both end in an alert.
      try {
        const [picked] = await pickMedia({ quality: 0.85, aspect: [1, 1] });
        const me = peekMyUserId();
        // An empty pick leaves `picked` undefined and ends here without an alert.
        if (!picked || !me) return;
        // The upload has to come first, because the profile is given the url it returns.
        const { url } = await uploadChatMedia(me, picked.uri, picked.mimeType);
        if (!url) {
          showAlert('Upload failed');
          return;
        }
        const { error } = await setAvatar(me, url);
        if (error) showAlert('Could not set avatar', error.message);
        else setPhoto(url);
      } catch (error) {
        showAlert('Could not set avatar', (error as Error).message);
      }
    });

  // Busy is asked first, or replacing a photo would show the 'Avatar set' label during the upload.
  const label = busy ? 'Uploading…' : photo ? 'Avatar set — tap to change' : 'Choose a profile photo';
  return (
    <Action
      label={label}
      disabled={busy}
      onPress={pickAvatar}
      leading={photo ? <Avatar url={photo} name="" size={28} /> : undefined}
      icon="camera"
    />
  );
}

/** The two things the app asks the phone for. Each turns green once it was granted. */
export function PermissionActions() {
  const [granted, setGranted] = useState({ notif: false, contacts: false });

  const requestNotifications = async () => {
    // Only 'granted' counts as a yes; after another answer the button stays active and can be
    // pressed again.
    const notif = (await requestNotificationPermissions()) === 'granted';
    // Merges into the latest state, since both requests may be open at once and neither may wipe
    // out the other's answer.
    setGranted((now) => ({ ...now, notif }));
    const me = peekMyUserId();
    // The next start registers it again.
    if (notif && me) registerPushToken(me).catch(() => {});
  };
  const requestContacts = async () => {
    // A rejected request is treated as a no, which leaves the button usable.
    const contacts = await askForContacts().catch(() => false);
    setGranted((now) => ({ ...now, contacts }));
  };

  // The text of the permissions slide depends on the same `hasContacts` check, so words and
  // buttons agree.
  return (
    <View style={styles.stack}>
      <PermBtn
        what="notifications"
        icon="notifications"
        granted={granted.notif}
        onPress={requestNotifications}
      />
      {hasContacts() && (
        <PermBtn what="contacts" icon="people" granted={granted.contacts} onPress={requestContacts} />
      )}
    </View>
  );
}

type PermProps = { what: string; icon: IconName; granted: boolean; onPress: () => unknown };

/**
 * `what` goes into both labels: 'contacts' gives 'Allow contacts' and later 'contacts allowed'.
 * Once granted, the button is disabled, so it can't ask again.
 */
const PermBtn = ({ what, icon, granted, onPress }: PermProps) => (
  <Action
    label={granted ? `${what} allowed` : `Allow ${what}`}
    icon={granted ? 'checkmark-circle' : icon}
    color={granted ? theme.online : theme.white}
    disabled={granted}
    onPress={onPress}
  />
);

/**
 * `leading` takes the place of the icon, and `color` covers icon and text alike. `onPress` is
 * called without the press event, so handlers receive no argument.
 */
function Action(props: {
  label: string;
  icon: IconName;
  leading?: React.ReactNode;
  color?: string;
  disabled: boolean;
  onPress: () => unknown;
}) {
  const { label, icon, leading, color = theme.white, disabled, onPress } = props;
  return (
    <Pressable
      accessibilityRole="button"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => onPress()}
      style={({ pressed }) => [styles.action, { opacity: pressed ? 0.7 : 1 }]}
    >
      {leading ?? <Ionicons name={icon} size={22} color={color} />}
      <Text style={[styles.label, { color }]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  stack: { gap: space.m, width: '100%', maxWidth: 360 },
  action: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.m,
    minHeight: 50,
    paddingHorizontal: space.xl,
    borderRadius: radius.m,
    borderWidth: 1,
    borderColor: theme.darkBorder,
    backgroundColor: theme.darkCard,
  },
  label: { ...type.row, fontWeight: '600' },
});
