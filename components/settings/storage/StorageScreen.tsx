/*
 * Shows what the user has online and on this device, and offers two ways to free local space. Two
 * loads feed it: the counts, which wrap the whole body, and the device usage, whose rows appear
 * once it is there. Both clearing buttons ask first, delete, and then read both loads again so
 * that the figures match what is left.
 */
import { StyleSheet, Text } from 'react-native';
import { clearLocalCache } from '@/components/settings/storage/clearLocalCache';
import { Button } from '@/components/ui/Button';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { formatBytes } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { getAllKeys } from '@/platform/kv';
import { countMyThings } from '@/queries/settings/storage';
import {
  clearAllDeviceMedia,
  DEVICE_MEDIA_SUPPORTED,
  deviceCacheUsage,
} from '@/services/settings/deviceCache';

async function countThings(me: string) {
  // The two run side by side, and a failure of either one fails the whole count.
  const [mine, keys] = await Promise.all([countMyThings(me), getAllKeys()]);
  // `cacheKeys` is the number of all stored keys, so drafts are in it too, as are keys that
  // clearing keeps. With 'tolvek:draft:c1', 'cache:v1:inbox:ann' and 'tolvek:deviceId' stored,
  // drafts is 1 and cacheKeys is 3; after a cache clear they are 0 and 1.
  return {
    ...mine,
    drafts: keys.filter((key) => key.startsWith('tolvek:draft:')).length,
    cacheKeys: keys.length,
  };
}

/**
 * Shared by both buttons: `clear` runs only if the user confirms, and it does its own reloading.
 */
const askToClear = async (title: string, text: string, clear: () => Promise<unknown>) => {
  if (await confirmDestructive(title, text, 'Clear')) clear();
};

export function StorageScreen() {
  const colors = useSurfaceColors();
  const me = useMyUserId() ?? '';
  const counts = useLoad(['storage-counts'], () => countThings(me), { enabled: !!me });
  // The data storage settings page loads its usage under the same key and with the same function,
  // so the two should be changed together.
  const device = useLoad(['device-usage'], deviceCacheUsage);
  // Undefined until the usage has loaded, so everything below that reads it checks first.
  const usage = device.data;
  // Both are needed after a clear: stored keys show in the counts, and files and saved chats in
  // the device usage.
  const load = () => Promise.all([counts.reload(), device.reload()]);

  const handleClearMedia = () =>
    askToClear(
      'Clear downloaded media?',
      'Photos, videos, voice notes and files kept on this phone are removed. They download again when you open them.',
      async () => {
        // What could not be deleted shows in the new figures.
        await clearAllDeviceMedia().catch(() => {});
        // Has to wait for the deletion, or the figures would still include files about to go.
        await load();
      },
    );
  const handleClearCache = () =>
    askToClear(
      'Clear local cache?',
      'This removes downloaded media, saved chats, drafts, recent emojis and other data kept on this device. Your chats and media online are unaffected.',
      async () => {
        // Removes stored keys and then the downloaded media as well, so this button includes what
        // the other one does.
        await clearLocalCache();
        await load();
      },
    );

  // The `!!` before `usage?.mediaFiles` does two jobs. It hides the media button when there are no
  // files, and it turns 0 into `false`, since a bare 0 would be rendered as text, which React
  // Native doesn't allow outside a Text.
  return (
    <Screen scroll>
      <Loaded load={counts} label="Loading…" failure="Could not count your messages">
        {({ chats, messages, media, drafts, cacheKeys }) => (
          <>
            <Section>
              <Row
                icon="chatbubbles-outline"
                title="Conversations you're in"
                value={chats.toLocaleString()}
              />
              <Row icon="send-outline" title="Messages you've sent" value={messages.toLocaleString()} />
              <Row icon="images-outline" title="Media you've sent" value={media.toLocaleString()} />
            </Section>
            <Section>
              <Row icon="create-outline" title="Drafts on this device" value={drafts.toLocaleString()} />
              <Row icon="server-outline" title="Local cache items" value={cacheKeys.toLocaleString()} />
              {usage && DEVICE_MEDIA_SUPPORTED && (
                <Row
                  icon="phone-portrait-outline"
                  title={`Media on this device (${usage.mediaFiles.toLocaleString()} files)`}
                  value={formatBytes(usage.mediaBytes)}
                />
              )}
              {usage && (
                <Row
                  icon="save-outline"
                  title={`Saved chats (${usage.chats.toLocaleString()})`}
                  value={formatBytes(usage.chatBytes)}
                />
              )}
            </Section>
            {!!usage?.mediaFiles && (
              <Button
                kind="secondary"
                icon="images-outline"
                label="Clear downloaded media"
                onPress={handleClearMedia}
                style={styles.button}
              />
            )}
            <Button
              kind="danger"
              icon="trash-outline"
              label="Clear local cache"
              onPress={handleClearCache}
              style={styles.button}
            />
            <Text style={[styles.hint, { color: colors.muted }]}>
              Local data only — your sign-in, settings, app lock and device ID are kept.
            </Text>
          </>
        )}
      </Loaded>
    </Screen>
  );
}

const styles = StyleSheet.create({
  button: { marginTop: space.l },
  hint: { ...type.small, textAlign: 'center', marginTop: space.m },
});
