/*
 * Lists the streams that are live and lets somebody start their own. The list is loaded once and
 * handed to useLiveList, which reloads it when streams begin or end. Tapping a row opens the
 * stream by its route, while the button opens a sheet whose form asks for title, audience and
 * price. That form starts the stream through hostRoom and closes itself on success.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { Avatar } from '@/components/ui/Avatar';
import { ChipChoice } from '@/components/ui/Chip';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { Fab } from '@/components/ui/Fab';
import { SheetBody } from '@/components/ui/FormSheet';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { coins } from '@/lib/text/amounts';
import { usePageTips } from '@/lib/tips/pageTips';
import { personName } from '@/lib/user/personName';
import { goLive, type LiveStream, listLiveStreams, type StreamAccess } from '@/queries/rooms/streams';
import { hostRoom } from '@/services/rooms/openRoom';
import { useLiveList } from '../useLiveList';

/**
 * The literal types matter: the chosen value goes straight into setAccess, so each value has to be
 * a StreamAccess.
 */
const ACCESS = [
  { value: 'everyone', label: 'Everyone' },
  { value: 'subscribers', label: 'Subscribers' },
  { value: 'paid', label: 'For coins' },
] as const;

/** Who is live now, and the way to go live. */
export function StreamsScreen() {
  const streams = useLoad(['streams'], listLiveStreams);
  const [starting, setStarting] = useState(false);
  // Shares the load object above, so a reload refreshes the list on screen.
  useLiveList(streams);
  usePageTips('live');
  return (
    <Screen>
      <LoadedList
        load={streams}
        failure="Could not load the streams"
        empty={{
          icon: 'radio-outline',
          title: 'Nobody is live right now',
          body: 'Go live, and your followers hear of it.',
        }}
        row={(stream) => <StreamRow stream={stream} />}
      />
      <Fab label="Go live" icon="videocam" onPress={() => setStarting(true)} />
      <Sheet visible={starting} onClose={() => setStarting(false)}>
        <NewStream onClose={() => setStarting(false)} />
      </Sheet>
    </Screen>
  );
}

/**
 * A row names its stream, or says 'Live stream' when the title is empty, and marks whether it is
 * open to everyone.
 */
function StreamRow({ stream: { id, title, host, access, price_coins } }: { stream: LiveStream }) {
  const router = useRouter();
  const name = personName(host);
  // Null means open and gives the 'Live' pill. A paid stream shows its price instead, and any
  // other access reads 'Subscribers'. The spoken label leaves out a null lock, so no stray comma
  // is read.
  const lock = access === 'everyone' ? null : access === 'paid' ? coins(price_coins) : 'Subscribers';
  return (
    <Row
      oneLine
      title={title || 'Live stream'}
      subtitle={name}
      accessibilityLabel={[title || 'Live stream', name, lock].filter(Boolean).join(', ')}
      leading={<Avatar url={host?.avatar_url} name={name} size={46} />}
      accessory={
        lock ? (
          <Pill icon="lock-closed" tone="warning" label={lock} />
        ) : (
          <Pill icon="radio" tone="danger" label="Live" />
        )
      }
      onPress={() => router.push(`/live/${id}`)}
    />
  );
}

/**
 * The form of a new stream. Its state is its own, and the parent learns only that it should close.
 */
function NewStream({ onClose }: { onClose: () => void }) {
  const [title, setTitle] = useState('');
  const [access, setAccess] = useState<StreamAccess>('everyone');
  // Kept as text so the field can be emptied while typing. Everything but digits is stripped, so
  // '1a5' becomes '15', and five characters limit it to 99999.
  const [price, setPrice] = useState('20');
  const { write, busy } = useWrite();
  const start = async () => {
    // The price is passed along whatever the access, so a stream for everyone still hands 20 to
    // goLive if the field was never touched.
    const started = await write('Could not go live', () =>
      hostRoom('live', () => goLive(title, access, Number(price))),
    );
    // The sheet closes only when the write came back with a value. Otherwise it stays open with
    // title, access and price as entered, ready for another try.
    if (started?.value) onClose();
  };
  // Saving is held back only for a paid stream without a price above zero: an emptied field counts
  // as 0. The title may be empty, since the lists have a text for that.
  return (
    <SheetBody
      title="Go live"
      subtitle="Your camera and microphone switch on."
      onClose={onClose}
      onSave={start}
      saveLabel="Start stream"
      canSave={access !== 'paid' || Number(price) > 0}
      busy={busy}
    >
      <TextField
        label="Title"
        placeholder="What are you showing?"
        maxLength={120}
        value={title}
        onChangeText={setTitle}
      />
      <ChipChoice label="Who can watch" options={ACCESS} value={access} onChange={setAccess} />
      {access === 'subscribers' && (
        <Words kind="muted">Only people who subscribe to your creator page can watch.</Words>
      )}
      {access === 'paid' && (
        <TextField
          label="Price in coins"
          keyboardType="number-pad"
          maxLength={5}
          value={price}
          onChangeText={(text) => setPrice(text.replace(/\D/g, ''))}
        />
      )}
    </SheetBody>
  );
}
