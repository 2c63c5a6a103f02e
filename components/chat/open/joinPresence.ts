import { closeChannel, signedInRealtime, supabase } from '@/lib/backend/supabase';
import { getPrefs } from '@/lib/settings/prefs';
import { mayShowOnline, onVisibilityChange } from '@/queries/people/presence';
import type { Visit } from './visit';

const SHOWN_FOR_MS = 5000;
const STOPS_AFTER_MS = 2500;
const SIGNAL_EVERY_MS = 2000;

/** Who is writing. A phone that went away without saying so stops after five seconds. */
function typers(visit: Visit) {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  function note(person: string, isTyping: boolean) {
    clearTimeout(timers.get(person));
    if (isTyping) timers.set(person, setTimeout(note, SHOWN_FOR_MS, person, false));
    else timers.delete(person);
    if (timers.size !== visit.get().typing.length) visit.set({ typing: [...timers.keys()] });
  }
  return {
    note,
    clear() {
      for (const person of [...timers.keys()]) note(person, false);
    },
  };
}

/** Turns keystrokes into few signals: "writing" at most every two seconds, and "stopped" once. */
export function typingSignal(send: (isTyping: boolean) => void) {
  let sentAt = Number.NEGATIVE_INFINITY;
  let isShown = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  function stop() {
    clearTimeout(timer);
    if (isShown) send(false);
    isShown = false;
  }
  return (text: string) => {
    if (!text) return stop();
    clearTimeout(timer);
    timer = setTimeout(stop, STOPS_AFTER_MS);
    if (Date.now() - sentAt < SIGNAL_EVERY_MS) return;
    sentAt = Date.now();
    isShown = true;
    send(true);
  };
}

/**
 * Whether my partner is here and who is writing, over the chat's private channel. Presence is told on entering only:
 * the hosted service closes a channel that changes it more than five times in half a minute.
 */
export function joinPresence(visit: Visit) {
  const { me, otherUserId: partner } = visit.get();
  const writing = typers(visit);
  const channel = supabase.channel(`tolvek:presence:${visit.id}`, { config: { private: true } });
  const isJoined = () => channel.state === 'joined';
  const showPartner = (partnerOnline: boolean) =>
    partnerOnline !== visit.get().partnerOnline && visit.set({ partnerOnline });

  // Only a direct chat shows who is here.
  let shown = false;
  let asked = 0;
  async function announce() {
    const mine = ++asked;
    const mayShow = !!partner && (await mayShowOnline(me));
    if (mine !== asked || !isJoined() || mayShow === shown) return;
    shown = mayShow;
    if (mayShow) channel.track({ user_id: me });
    else channel.untrack();
  }
  const stopAsking = onVisibilityChange(announce);

  const signal = typingSignal((typing) => {
    // Without a line the client would send it as a request.
    if (isJoined()) channel.send({ type: 'broadcast', event: 'typing', payload: { user_id: me, typing } });
  });

  channel
    .on('presence', { event: 'sync' }, () => {
      const here = Object.values(channel.presenceState<{ user_id: string }>()).flat();
      showPartner(here.some(({ user_id }) => user_id === partner));
    })
    .on('broadcast', { event: 'typing' }, ({ payload }) => {
      const person: unknown = payload?.user_id;
      if (typeof person === 'string' && person !== me) writing.note(person, payload.typing === true);
    })
    .subscribe((status, error) => {
      // A line that broke took my presence with it.
      shown = false;
      if (status === 'SUBSCRIBED') return announce();
      // Without a line nobody knows who is here.
      showPartner(false);
      writing.clear();
      // A refusal, not a connection that has no token yet: this chat then has no presence.
      const refused = status === 'CHANNEL_ERROR' && /permission|unauthori/i.test(error?.message ?? '');
      if (refused && signedInRealtime()) close();
    });

  function close() {
    signal('');
    stopAsking();
    writing.clear();
    closeChannel(channel);
  }

  return {
    /** Called with every change of the text that is being written. */
    noteTyping(text: string) {
      const { send_typing_indicator: sends, hide_typing_indicator: hides } = getPrefs();
      signal(sends && !hides ? text : '');
    },
    close,
  };
}
