/*
 * Settings page for what others see of someone's availability: a status picked by hand, a custom
 * message and emoji, automatic statuses and who may see them. Ordinary choices go through the
 * page's settings, while the calendar, out-of-office and beacon sections get the user id and do
 * their own writes. The live status is loaded separately and quoted in a footer. Its reload is
 * handed both to the page and to CalendarSync, so that the quoted line can follow a change from
 * either side.
 */
import { ActivityBeacon, OutOfOffice } from '@/components/settings/availability/Away';
import { CalendarSync } from '@/components/settings/availability/CalendarSync';
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { PrefRadio, PrefSwitch, SettingsPage, WHO_LABELS } from '@/components/settings/page/controls';
import { Inset } from '@/components/settings/page/Inset';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { ChipChoice } from '@/components/ui/Chip';
import { useLoad } from '@/components/ui/load/useLoad';
import { Section } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { useMyUserId } from '@/lib/user/session';
import { getLiveStatus, type LiveStatus, liveStatusLine } from '@/queries/people/presence';

const STATUSES = {
  available: 'Available',
  busy: 'Busy',
  away: 'Away',
  dnd: 'Do not disturb',
  invisible: 'Invisible',
  in_meeting: 'In a meeting',
};
/**
 * The null entry comes first and shows as a dash; picking it stores null, which means no emoji.
 */
const EMOJIS = [null, '💼', '🍔', '🚗', '✈️', '🌴', '😴', '🤫', '🎧', '📞'].map((value) => ({
  value,
  label: value ?? '—',
}));
/**
 * Minutes without use. Zero is falsy and so reads 'Off', while 5 reads '5m'; the stored value
 * stays a number in both cases.
 */
const PAUSES = [0, 5, 10, 30, 60].map((value) => ({ value, label: value ? `${value}m` : 'Off' }));

/**
 * Starts with a space because it is glued to the end of the footer sentence. When liveStatusLine
 * has nothing to say, an invisible user is described as 'Offline', as others must not learn of the
 * invisibility, and any other status as 'Available'.
 */
const othersSee = (live: LiveStatus) =>
  ` Right now others see: ${liveStatusLine(live) ?? (live.status === 'invisible' ? 'Offline' : 'Available')}.`;

/**
 * The custom message is stored as typed, spaces included, so a space between two words isn't lost
 * while typing. Text made of nothing but spaces becomes null, the same as an empty field.
 */
export function AvailabilitySettings() {
  const me = useMyUserId();
  const { settings, patch } = useSettings();
  // Nothing is asked until the user id is known, so the empty fallback id just satisfies the type.
  // Until data arrives the footer leaves out the sentence about what others see.
  const live = useLoad(['my-live-status'], () => getLiveStatus(me ?? ''), { enabled: !!me });
  return (
    <SettingsPage onSaved={live.reload}>
      <PrefRadio name="availability_status" title="Status" options={STATUSES} />
      <Section title="CUSTOM STATUS">
        <Inset>
          <TextField
            placeholder="Heads down on a deep-work session…"
            maxLength={120}
            value={settings.availability_message ?? ''}
            onChangeText={(text) => patch({ availability_message: text.trim() ? text : null })}
          />
          <ChipChoice
            label="Status emoji"
            options={EMOJIS}
            value={settings.availability_emoji}
            onChange={(availability_emoji) => patch({ availability_emoji })}
          />
        </Inset>
      </Section>
      <Section
        title="AUTO STATUS"
        footer={`A status you set yourself always wins over these.${live.data ? othersSee(live.data) : ''}`}
      >
        <PrefSwitch
          name="auto_status_based_on_calendar"
          label="Auto-set status from calendar"
          description="Shows you as In a meeting while a synced calendar event, or a Vantiro event you're going to, is on"
        />
        <PrefSwitch
          name="auto_status_in_call"
          label="Auto-set status during calls"
          description="Shows 📞 In a call while you're on a call, then your own status again"
        />
      </Section>
      <ChipSetting
        title="AUTO AWAY AFTER INACTIVITY"
        footer="Others see you as Away after this long without using the app."
        chips={PAUSES}
        isChosen={(minutes) => minutes === settings.auto_status_after_inactive_minutes}
        onPress={(minutes) => patch({ auto_status_after_inactive_minutes: minutes })}
      />
      <PrefRadio name="show_availability_to" title="Who can see my availability" options={WHO_LABELS} />
      {me && (
        <>
          <CalendarSync me={me} onChanged={live.reload} />
          <OutOfOffice me={me} />
          <ActivityBeacon me={me} />
        </>
      )}
    </SettingsPage>
  );
}
