/*
 * Shows who is live behind a locked stream and offers the one way in that fits. The stream is
 * loaded by its id, and its price decides everything: with a price the button pays through
 * onUnlock, without one it leads to the host's page for a subscription.
 */
import { useRouter } from 'expo-router';
import { StyleSheet } from 'react-native';
import { Portrait } from '@/components/calls/Portrait';
import { coinFailure } from '@/components/commerce/failures';
import { Button } from '@/components/ui/Button';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { space } from '@/lib/look/theme';
import { coins } from '@/lib/text/amounts';
import { personName } from '@/lib/user/personName';
import { getStream } from '@/queries/rooms/streams';

/** The door of a stream that is for subscribers, or costs coins. */
export function LockedStream({
  id,
  onUnlock,
  onClose,
}: {
  id: string;
  /**
   * Runs inside write, so a rejection is reported with the coin failure text.
   */
  onUnlock: () => Promise<void>;
  onClose: () => void;
}) {
  const router = useRouter();
  const stream = useLoad(['stream', id], () => getStream(id));
  const { write, busy } = useWrite();
  const subscribe = (hostId: string) => {
    // The stream is closed before the creator page is pushed, so the locked view does not stay
    // open behind the subscription.
    onClose();
    router.push(`/creator/${hostId}`);
  };
  // A price of 50 gives the coin label and the unlocking action; 0 or null counts as subscribers
  // only. Status, icon, label and action all test the same price and must agree.
  return (
    <Loaded load={stream} failure="Could not load this stream">
      {({ title, host, host_id, price_coins: price }) => (
        <Portrait
          name={title || 'Live stream'}
          avatarUrl={host?.avatar_url}
          status={`${personName(host)} is live${price ? '. You pay once for the whole stream.' : ' for subscribers only.'}`}
        >
          <Button
            icon={price ? 'lock-open-outline' : 'star-outline'}
            label={price ? `Unlock for ${coins(price)}` : 'See subscriptions'}
            busy={busy}
            onPress={() =>
              price
                ? write(coinFailure('to unlock this stream', 'Could not unlock'), onUnlock)
                : subscribe(host_id)
            }
            style={styles.button}
          />
        </Portrait>
      )}
    </Loaded>
  );
}

const styles = StyleSheet.create({ button: { marginTop: space.l, minWidth: 220 } });
