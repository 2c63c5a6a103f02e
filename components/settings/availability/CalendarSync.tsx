/*
 * Connects an outside calendar by its iCal link and shows how the last sync went. CalendarSync
 * loads the stored link and the count of busy times together, then shows either LinkForm or a
 * masked link with its status. Connecting runs in a fixed order: check the text, store the link,
 * read the calendar, close the form. Writes that can alter the shown status reload both this
 * section and, through onChanged, whatever the parent derives from it.
 */
import { useState } from 'react';
import { looksLikeCalendarLink, maskCalendarLink } from '@/components/settings/availability/calendarLink';
import { Inset } from '@/components/settings/page/Inset';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { applyPrefs, getPrefs } from '@/lib/settings/prefs';
import { countOf } from '@/lib/text/amounts';
import { formatInboxTime } from '@/lib/time/time';
import {
  type CalendarSubscription,
  countUpcomingSyncedBusy,
  getCalendarSubscription,
  removeCalendarSubscription,
  saveCalendarSubscription,
  setCalendarSyncEnabled,
  syncCalendarNow,
} from '@/queries/settings/availability';

/**
 * Both answers arrive as one load, so the link and its count are drawn together. If either request
 * fails, the whole load fails.
 */
async function readCalendar(me: string) {
  const [subscription, busyTimes] = await Promise.all([
    getCalendarSubscription(me),
    countUpcomingSyncedBusy(me),
  ]);
  return { subscription, busyTimes };
}

/**
 * An error comes before everything else, with the last good sync added when there was one. For an
 * error 'Link expired.' and a sync formatted as 'Yesterday' the line is 'Link expired. Last worked
 * yesterday.' Zero busy times are spelled out as 'no busy times', which tells a working but empty
 * calendar from one that was never synced.
 */
function statusLine({ last_error, last_synced_at }: CalendarSubscription, busyTimes: number): string {
  // Lower case because the time lands in the middle of a sentence. It stays empty when there has
  // been no sync.
  const when = last_synced_at && formatInboxTime(last_synced_at).toLowerCase();
  if (last_error) return when ? `${last_error} Last worked ${when}.` : last_error;
  if (!when) return 'Not synced yet.';
  return `Synced ${when} · ${busyTimes ? countOf(busyTimes, 'busy time') : 'no busy times'} in the next 2 weeks`;
}

/** An outside calendar whose busy times feed the status. Everything here takes effect at once. */
export function CalendarSync({ me, onChanged }: { me: string; onChanged: () => unknown }) {
  const { settings, settle } = useSettings();
  const isOn = settings.calendar_sync_enabled;
  // Loaded while the switch is off as well, because toggle looks at the subscription to decide
  // whether there is anything to sync.
  const calendar = useLoad(['my-calendar'], () => readCalendar(me));
  // busy blocks the buttons during a write, while isBusy('sync') is asked about the sync alone, so
  // that saving or removing doesn't read as 'Syncing…'.
  const { write, busy, isBusy } = useWrite();
  // Matters only when a link exists; without one the form is shown whatever this says.
  const [editing, setEditing] = useState(false);
  // An object with a reload method, the shape that write takes elsewhere with the result of
  // useLoad. The parent's reload is included because synced busy times can change the live status.
  const reload = { reload: () => Promise.all([calendar.reload(), onChanged()]) };

  const sync = () => write('Could not sync', syncCalendarNow, { key: 'sync', reload });
  const toggle = async (on: boolean) => {
    // Moves the switch before the backend has answered and returns the step that puts the earlier
    // value back.
    const atOnce = () => {
      // Has to be read before applyPrefs; read afterwards, it would be the new value and the undo
      // would change nothing.
      const { calendar_sync_enabled } = getPrefs();
      settle('calendar_sync_enabled');
      applyPrefs({ calendar_sync_enabled: on });
      return () => applyPrefs({ calendar_sync_enabled });
    };
    const done = await write('Could not save', () => setCalendarSyncEnabled(me, on), { atOnce, reload });
    // Syncs right after switching on, but only once that was stored and if there is a link.
    // Without a link the form appears and connect does the first sync.
    if (done && on && calendar.data?.subscription) await sync();
  };
  // A bad link or a failed save returns early with the form still open, so the pasted text can be
  // corrected or sent again.
  const connect = async (link: string) => {
    if (!looksLikeCalendarLink(link)) {
      const help =
        'Paste the full iCal address. It starts with https:// or webcal:// and usually ends in .ics.';
      return showAlert('Check the link', help);
    }
    // No reload is asked for here, since the sync below brings one. Reloading now would find the
    // first link and swap the form for the link row before the calendar has been read.
    if (!(await write('Could not save the link', () => saveCalendarSubscription(me, link)))) return;
    // The link is stored, and the backend reads it by itself later.
    const readNow = () => syncCalendarNow().catch(() => ({ ok: false, reason: undefined }));
    const read = await write('Could not sync', readNow, { key: 'sync', reload });
    // Closes whether or not the calendar could be read, because the link itself is already stored.
    setEditing(false);
    if (read && !read.value.ok)
      showAlert("Couldn't read that calendar", read.value.reason ?? 'We will try again in a while.');
  };
  // Nothing is removed unless the dialog is confirmed. When the reload then finds no subscription,
  // LinkForm takes the place of the link row.
  const remove = async () => {
    if (
      await confirmDestructive(
        'Remove calendar link?',
        'Its busy times will be removed from Vantiro.',
        'Remove',
      )
    )
      await write('Could not remove', () => removeCalendarSubscription(me), { reload });
  };

  return (
    <Section title="CALENDAR">
      <Row
        title="Sync external calendar"
        subtitle="Google, Outlook or any calendar with an iCal (.ics) link: busy times for the next 2 weeks, refreshed every 30 minutes"
        on={isOn}
        onChange={toggle}
      />
      {isOn && (
        <Loaded load={calendar} failure="Could not load your calendar link">
          {({ subscription, busyTimes }) =>
            !subscription || editing ? (
              <LinkForm
                busy={busy}
                onConnect={connect}
                onCancel={subscription ? () => setEditing(false) : undefined}
              />
            ) : (
              <>
                <Row
                  oneLine
                  icon="calendar-outline"
                  title={maskCalendarLink(subscription.ics_url)}
                  actions={
                    <IconButton
                      icon="trash-outline"
                      label="Remove calendar link"
                      disabled={busy}
                      onPress={remove}
                    />
                  }
                />
                <Inset>
                  <Words kind="muted" tone={subscription.last_error && !busy ? 'danger' : undefined}>
                    {isBusy('sync') ? 'Syncing…' : statusLine(subscription, busyTimes)}
                  </Words>
                  <ChipRow>
                    <Chip icon="refresh" label="Sync now" disabled={busy} onPress={sync} />
                    <Chip label="Change" disabled={busy} onPress={() => setEditing(true)} />
                  </ChipRow>
                </Inset>
              </>
            )
          }
        </Loaded>
      )}
    </Section>
  );
}

/**
 * onCancel is passed only when a stored link exists to go back to, so a first connection has no
 * Cancel button. Submitting an empty field from the keyboard isn't stopped by the disabled button;
 * it reaches connect, whose check answers with help.
 */
function LinkForm(props: { busy: boolean; onConnect: (link: string) => unknown; onCancel?: () => void }) {
  const { busy, onConnect, onCancel } = props;
  // Starts empty when changing a link too, so the stored secret address is not shown in full.
  const [link, setLink] = useState('');
  return (
    <Inset>
      <Words kind="muted">
        Paste your calendar's private iCal link. Google Calendar: Settings → your calendar → "Secret address
        in iCal format". Outlook: Settings → Calendar → Shared calendars → Publish a calendar → ICS link. Only
        you can see the link; others only ever see "In a meeting".
      </Words>
      <TextField
        accessibilityLabel="Calendar link"
        placeholder="https://calendar.google.com/…/basic.ics"
        keyboardType="url"
        autoCapitalize="none"
        autoCorrect={false}
        maxLength={2000}
        value={link}
        onChangeText={setLink}
        onSubmitEditing={() => onConnect(link)}
      />
      <Line>
        <Button
          small
          label="Connect"
          busy={busy}
          busyLabel="Connecting…"
          disabled={!link.trim()}
          onPress={() => onConnect(link)}
        />
        {onCancel && <Button small kind="cancel" label="Cancel" onPress={onCancel} />}
      </Line>
    </Inset>
  );
}
