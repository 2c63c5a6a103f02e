/*
 * Two sections that store their changes directly, apart from the page's settings: an out-of-office
 * period with an auto-reply, and an activity beacon shown next to the name. Each loads its current
 * state from the backend, writes through useWrite and passes its load as the one to reload, so the
 * view follows what was stored. Local state holds just the text being typed; whether a period or
 * beacon is running is read from the loaded data.
 */
import { useState } from 'react';
import { Inset } from '@/components/settings/page/Inset';
import { Chip, ChipChoice, ChipRow } from '@/components/ui/Chip';
import { Notice } from '@/components/ui/display/Notice';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Section } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { formatDateAndClock } from '@/lib/time/time';
import { getActiveOoo, getBeacons } from '@/queries/people/presence';
import { endOoo, setBeacon, startOoo } from '@/queries/settings/availability';

const USUAL_REPLY = "I'm out of office and will reply when I'm back.";
/**
 * Label and length in hours, counted from the moment of the tap: 3 days is 72 and 1 week is 168.
 * The const assertion keeps each pair a tuple, so hours is typed as a number and not as string or
 * number.
 */
const PERIODS = [
  ['4 hours', 4],
  ['Today', 12],
  ['24 hours', 24],
  ['3 days', 72],
  ['1 week', 168],
] as const;
/**
 * Clear carries null, the same value kind falls back to below, so it is the chosen chip when there
 * is no beacon.
 */
const BEACONS = [
  { value: 'listening', label: '♫ Listening' },
  { value: 'playing', label: '🎮 Playing' },
  { value: 'watching', label: '📺 Watching' },
  { value: 'reading', label: '📖 Reading' },
  { value: 'working', label: '💼 Working' },
  { value: 'travelling', label: '✈️ Travelling' },
  { value: 'workout', label: '💪 Workout' },
  { value: null, label: 'Clear' },
];

export function OutOfOffice({ me }: { me: string }) {
  // The answer is wrapped in an object so that having no active period is still loaded data, and
  // the form can be drawn for it.
  const away = useLoad(['my-ooo'], async () => ({ active: await getActiveOoo(me) }));
  const { write, busy } = useWrite();
  const [reply, setReply] = useState(USUAL_REPLY);
  // Sends the reply as it stands in the field at the time of the tap, edited or not.
  const start = (hours: number) =>
    write('Could not set OOO', () => startOoo(me, hours, reply), { reload: away });
  // Puts the reply that was in use back into the field first, because ending the period brings the
  // form back. After a restart of the app the field would otherwise show the usual text instead of
  // the last one used. With no stored reply the field keeps what it has.
  const end = (lastReply: string | null) => {
    if (lastReply) setReply(lastReply);
    return write('Could not clear OOO', () => endOoo(me), { reload: away });
  };
  return (
    <Section title="OUT OF OFFICE">
      <Loaded load={away} failure="Could not load your out of office">
        {({ active }) =>
          active ? (
            <Inset>
              <Notice
                tone="warning"
                icon="airplane-outline"
                title={`Active until ${formatDateAndClock(active.ends_at)}`}
                text={active.auto_reply ? `"${active.auto_reply}"` : 'No auto-reply'}
              />
              <ChipRow>
                <Chip label="End OOO now" disabled={busy} onPress={() => end(active.auto_reply)} />
              </ChipRow>
            </Inset>
          ) : (
            <Inset>
              <TextField
                multiline
                placeholder="Auto-reply when people DM me…"
                maxLength={280}
                value={reply}
                onChangeText={setReply}
              />
              <ChipRow label="Set OOO for">
                {PERIODS.map(([label, hours]) => (
                  <Chip key={label} label={label} disabled={busy} onPress={() => start(hours)} />
                ))}
              </ChipRow>
            </Inset>
          )
        }
      </Loaded>
    </Section>
  );
}

export function ActivityBeacon({ me }: { me: string }) {
  const beacons = useLoad(['my-beacon'], () => getBeacons([me]));
  const { write } = useWrite();
  // Undefined means the field hasn't been touched. An empty string means it was emptied on
  // purpose, and the ?? below keeps that apart from the stored detail.
  const [typed, setTyped] = useState<string>();
  const kind = beacons.data?.[0]?.kind ?? null;
  const detail = typed ?? beacons.data?.[0]?.detail ?? '';
  // Used by the chips with a new kind and by the text field with the current one. A change of kind
  // takes the detail along.
  const apply = async (next: string | null) => {
    // Clearing the kind clears the detail too, and an empty detail is stored as null. With
    // 'reading' and 'Dune' the detail is 'Dune'; with null and 'Dune' it is null.
    const store = () => setBeacon(me, next, (next && detail) || null);
    // The typed text is forgotten only after a clear that worked, so the next beacon doesn't start
    // with the old detail. If the write fails, the text stays in the field.
    if ((await write('Could not update beacon', store, { inTurn: true, reload: beacons })) && !next)
      setTyped(undefined);
  };
  return (
    <Section title="ACTIVITY BEACON">
      <Loaded load={beacons} failure="Could not load your beacon">
        {() => (
          <Inset>
            <Words kind="muted">Show people what you're up to, next to your name in chats.</Words>
            <ChipChoice options={BEACONS} value={kind} onChange={apply} />
            {kind && (
              <TextField
                placeholder="What specifically? (album, game, book…)"
                maxLength={80}
                returnKeyType="done"
                value={detail}
                onChangeText={setTyped}
                // The done key ends up here too. The page's Save doesn't store a beacon.
                onBlur={() => typed !== undefined && apply(kind)}
              />
            )}
          </Inset>
        )}
      </Loaded>
    </Section>
  );
}
