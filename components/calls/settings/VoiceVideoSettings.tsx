/*
 * Builds the settings page for voice: clarity boost, the waveform and the playback speed, each
 * kept in the account settings. The boost also decides a note on the calls settings page.
 */
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Section } from '@/components/ui/Row';

/**
 * The chosen chip is found with a tolerance of 0.01, as a stored fraction may not come back
 * exactly: 1.2499 still marks 1.25. Speeds added here must lie further apart than that, or two
 * chips would be marked.
 */
const SPEEDS = [0.75, 1, 1.25, 1.5, 2].map((value) => ({ value, label: `${value}×` }));

export function VoiceVideoSettings() {
  const { settings, patch } = useSettings();
  return (
    <SettingsPage>
      <Section title="VOICE">
        <PrefSwitch
          name="voice_clarity_boost"
          label="Clarity boost"
          description={
            settings.voice_clarity_boost
              ? 'Cleans up your mic on calls and in rooms: echo cancellation, noise suppression, auto gain'
              : 'Your raw mic on calls and in rooms — best with headphones, or others may hear an echo'
          }
        />
        <PrefSwitch name="voice_show_waveform" label="Show waveform" />
      </Section>
      <ChipSetting
        title="PLAYBACK SPEED"
        chips={SPEEDS}
        isChosen={(speed) => Math.abs(speed - settings.voice_playback_speed) < 0.01}
        onPress={(speed) => patch({ voice_playback_speed: speed })}
      />
    </SettingsPage>
  );
}
