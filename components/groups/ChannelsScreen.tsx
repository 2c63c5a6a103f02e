/*
 * Lists the public channels page by page and lets the user join or open one from its row. Each row
 * builds a small chat object, which goes to `openChat` when the user is subscribed already and
 * through `joinAndOpen` as a write when not. The plus in the header leads to the form for a new
 * channel.
 */
import { router, Stack } from 'expo-router';
import { ChatAvatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Pill } from '@/components/ui/display/Pill';
import { HeaderIcon } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { usePages } from '@/components/ui/load/usePages';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { countOf } from '@/lib/text/amounts';
import { getPublicChannels, PUBLIC_CHANNELS_PAGE_SIZE, type PublicChannel } from '@/queries/groups/channels';
import { joinAndOpen, openChat } from './open';

/** Every public channel, the newest first. */
export function ChannelsScreen() {
  // The `created_at` of the last channel loaded is the cursor for the next page; the first page is
  // asked for without one.
  const channels = usePages(
    ['channels'],
    (last?: PublicChannel) => getPublicChannels(last?.created_at),
    PUBLIC_CHANNELS_PAGE_SIZE,
  );
  const { write, isBusy } = useWrite();

  const row = ({
    id,
    name: given,
    avatar_url,
    description,
    subscriberCount,
    isSubscribed,
  }: PublicChannel) => {
    const name = given ?? 'Channel';
    const chat = { id, name, type: 'channel' };
    // The channel's id is the key of the write, so `isBusy(id)` below concerns this row's button
    // and not the others.
    const join = () => write('Error', () => joinAndOpen(chat), { key: id });
    // The count is compared with null because 0 is a count worth telling. `filter(Boolean)` then
    // drops an unknown count and an empty description, so no stray dot is left.
    return (
      <Row
        title={name}
        subtitle={[subscriberCount !== null && countOf(subscriberCount, 'subscriber'), description]
          .filter(Boolean)
          .join(' · ')}
        oneLine
        leading={<ChatAvatar type="channel" url={avatar_url} size={48} />}
        onPress={isSubscribed ? () => openChat(chat) : join}
        actions={
          isSubscribed ? (
            <Pill label="Joined" tone="muted" />
          ) : (
            <Button small label="Join" busy={isBusy(id)} onPress={join} />
          )
        }
      />
    );
  };

  return (
    <Screen>
      <Stack.Screen
        options={{
          headerRight: () => (
            <HeaderIcon icon="add" label="New channel" onPress={() => router.push('/new-channel')} />
          ),
        }}
      />
      <LoadedList
        load={channels}
        failure="Could not load the channels"
        empty={{
          icon: 'megaphone-outline',
          title: 'No channels yet',
          body: 'Create the first one with the + button',
        }}
        row={row}
      />
    </Screen>
  );
}
