import { type CallListeners, openCallChannel } from '@/queries/calls/calls';
import type { PrivateChannel } from '@/queries/calls/channels';

// A call's channel is joined while it still rings, so that answering needn't wait for that.

/** Longer than any call rings. */
const HOLD_MS = 65_000;

interface Held {
  id: string;
  channel: PrivateChannel;
  expiry: ReturnType<typeof setTimeout>;
  listeners?: CallListeners;
}

let held: Held | undefined;

function letGo(): Held | undefined {
  const line = held;
  held = undefined;
  clearTimeout(line?.expiry);
  return line;
}

export const dropHeldLine = (): void => letGo()?.channel.close();

/** Joins a call's channel, and passes nothing on until somebody takes it. */
export function holdLine(id: string): void {
  if (held?.id === id) return;
  dropHeldLine();
  const line: Held = {
    id,
    expiry: setTimeout(dropHeldLine, HOLD_MS),
    channel: openCallChannel(id, {
      onRow: (row) => line.listeners?.onRow(row),
      onMessage: (event, payload) => line.listeners?.onMessage(event, payload),
      onJoined: () => line.listeners?.onJoined(),
    }),
  };
  held = line;
}

/** The channel of a call, which is the taker's to close. */
export function takeLine(id: string, listeners: CallListeners): PrivateChannel {
  const line = held?.id === id ? letGo() : undefined;
  if (!line) return openCallChannel(id, listeners);
  line.listeners = listeners;
  return line.channel;
}
