/*
 * Builds the settings page for calls from two separate sources. Most choices belong to the account
 * settings, read and changed through `useSettings` or by the preference controls under their
 * names. Ringtone, vibration and message sound belong to `soundPrefs`, which keeps them on the
 * device and is written at once. A control added here has to go to the right one of the two.
 */
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { PrefRadio, PrefSwitch, RadioSetting, SettingsPage } from '@/components/settings/page/controls';
import { Inset } from '@/components/settings/page/Inset';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Words } from '@/components/ui/display/Words';
import { Row, Section } from '@/components/ui/Row';
import { previewRingtone } from '@/lib/calls/ringtones';
import {
  MESSAGE_SOUND_OPTIONS,
  RINGTONE_OPTIONS,
  setSoundPrefs,
  useSoundPrefs,
} from '@/lib/settings/soundPrefs';

/**
 * The values are what is stored in `call_p2p`, so renaming one would leave saved choices without a
 * match; the labels are free to change. `as const` keeps the values as literal types instead of
 * plain strings.
 */
const PEER_TO_PEER = [
  {
    value: 'everyone',
    label: 'Everyone',
    description:
      'Direct when possible: a little faster, but their phone can see your IP address (roughly where you are)',
  },
  {
    value: 'contacts',
    label: 'My contacts',
    description: 'Direct only with your contacts; other calls go through our relay',
  },
  {
    value: 'nobody',
    label: 'Nobody',
    description: 'Every call goes through our relay, so no one learns your IP address',
  },
] as const;

/**
 * The values are minutes, and 0 stands for no limit. Below 60 the label is in minutes, from there
 * on in hours: 30 gives '30m' and 120 gives '2h'. A value such as 90 would read '1.5h'.
 */
const DURATIONS = [0, 15, 30, 60, 120].map((value) => ({
  value,
  label: value === 0 ? 'No limit' : value < 60 ? `${value}m` : `${value / 60}h`,
}));

export function CallsSettings() {
  const { settings, patch } = useSettings();
  // Noise suppression and gain control both show this note while clarity boost is off, to say why
  // they have no effect; with the boost on, they have no description. The boost itself is set on
  // the Voice & Video page.
  const boostNote = settings.voice_clarity_boost
    ? undefined
    : 'Off while Clarity boost is off (Voice & Video)';
  return (
    <SettingsPage>
      <Section title="AUDIO & VIDEO">
        <PrefSwitch name="call_noise_suppression" label="Noise suppression" description={boostNote} />
        <PrefSwitch name="call_auto_gain" label="Automatic gain control" description={boostNote} />
        <PrefSwitch name="call_speaker_default" label="Speaker on by default" />
        <PrefSwitch
          name="call_data_saver"
          label="Data saver in calls"
          description="Smaller video (360p) and leaner audio — far less mobile data"
        />
        <PrefSwitch name="call_show_quality_stats" label="Show quality stats overlay" />
      </Section>
      <PrefRadio
        name="call_camera_default"
        title="Default camera"
        options={{ front: 'Front (selfie)', back: 'Back (rear)' }}
      />
      <RadioSetting
        title="Peer-to-peer calls"
        options={PEER_TO_PEER}
        value={settings.call_p2p}
        onChange={(call_p2p) => patch({ call_p2p })}
      />
      <PrefRadio
        name="call_quality"
        title="Call quality preference"
        options={{ auto: 'Auto', sd: 'Standard (SD)', hd: 'High (HD)', fhd: 'Very high (1080p)' }}
      />
      <Section title="CALL RULES">
        <PrefSwitch
          name="call_waiting_enabled"
          label="Call waiting"
          description={
            settings.call_waiting_enabled
              ? 'A call that comes in while you’re on one shows up so you can answer it'
              : 'Callers hear you’re busy while you’re on a call'
          }
        />
      </Section>
      <ChipSetting
        title="MAXIMUM CALL DURATION"
        chips={DURATIONS}
        isChosen={(minutes) => minutes === settings.call_max_duration_minutes}
        onPress={(minutes) => patch({ call_max_duration_minutes: minutes })}
      />
      <Sounds />
    </SettingsPage>
  );
}

/**
 * Kept apart from the page above because it reads `useSoundPrefs` and not the settings provider: a
 * change of sound doesn't pass through `patch`. The option lists come with an `id`, which the
 * radio control expects as `value`.
 */
function Sounds() {
  const { callRingtone, callVibrate, messageSound } = useSoundPrefs();
  return (
    <>
      <Section title="RINGTONE & SOUNDS">
        <Inset>
          <Words kind="muted">Saved on this device — applies instantly, no need to press Save.</Words>
        </Inset>
      </Section>
      <RadioSetting
        title="Call ringtone"
        options={RINGTONE_OPTIONS.map(({ id, label }) => ({ value: id, label }))}
        value={callRingtone}
        onChange={(ringtone) => {
          // Only the changed field is handed over, as with vibration and message sound below.
          setSoundPrefs({ callRingtone: ringtone });
          // Picking a ringtone also plays it, so that the person hears what they chose.
          previewRingtone(ringtone);
        }}
      />
      <Section>
        <Row
          title="Vibrate on incoming call"
          on={callVibrate}
          onChange={(on) => setSoundPrefs({ callVibrate: on })}
        />
      </Section>
      <RadioSetting
        title="Message sound"
        options={MESSAGE_SOUND_OPTIONS.map(({ id, label }) => ({ value: id, label }))}
        value={messageSound}
        onChange={(sound) => setSoundPrefs({ messageSound: sound })}
      />
    </>
  );
}
