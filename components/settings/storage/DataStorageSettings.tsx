import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { PrefRadio, PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Row, Section } from '@/components/ui/Row';
import { formatBytes } from '@/lib/text/amounts';
import {
  DEVICE_MEDIA_SUPPORTED,
  type DeviceCacheUsage,
  deviceCacheUsage,
} from '@/services/settings/deviceCache';
import { runAppUpkeep } from '@/services/start/runAppUpkeep';

const chips = (values: number[], labelOf: (value: number) => string) =>
  values.map((value) => ({ value, label: labelOf(value) }));

const AGES = chips([0, 7, 30, 90, 365], (days) =>
  days === 0 ? 'Off' : days === 365 ? '1 year' : `${days} days`,
);
const SIZES = chips([0, 5, 10, 25, 100], (megabytes) => (megabytes ? `${megabytes} MB` : 'Off'));
const LIMITS = chips([0, 100, 500, 1000, 5000], (megabytes) =>
  megabytes === 0 ? 'Unlimited' : megabytes >= 1000 ? `${megabytes / 1000} GB` : `${megabytes} MB`,
);

/** The new limits are applied by then. */
const TIDY_MS = 2500;

export function DataStorageSettings() {
  const router = useRouter();
  const { settings, patch } = useSettings();
  const [usage, setUsage] = useState<DeviceCacheUsage | null>(null);
  const readUsage = () => deviceCacheUsage().then(setUsage, () => {});
  useEffect(() => void readUsage(), []);

  const using = usage
    ? ` Using ${formatBytes(usage.mediaBytes + usage.chatBytes)} now${
        DEVICE_MEDIA_SUPPORTED
          ? ` (${formatBytes(usage.mediaBytes)} media, ${formatBytes(usage.chatBytes)} chats)`
          : ''
      }.`
    : '';

  return (
    <SettingsPage
      onSaved={() => {
        runAppUpkeep({ force: true });
        setTimeout(readUsage, TIDY_MS);
      }}
    >
      <Section title="AUTO-DOWNLOAD MEDIA">
        <PrefSwitch name="auto_download_wifi" label="On Wi-Fi" />
        <PrefSwitch name="auto_download_cellular" label="On cellular" />
        <PrefSwitch
          name="low_data_mode"
          label="Low data mode"
          description="Pause auto-downloads + prefer text-only previews"
        />
      </Section>
      <PrefRadio
        name="media_quality"
        title="Upload quality"
        options={{ auto: 'Auto', data_saver: 'Data saver', high: 'High' }}
      />
      {DEVICE_MEDIA_SUPPORTED && (
        <ChipSetting
          title="AUTO-CLEAR MEDIA OLDER THAN"
          footer="Photos, videos, voice notes and files this phone downloaded or picked, once you haven't opened them for that long. Your chats and anything saved to your gallery stay."
          chips={AGES}
          isChosen={(days) => days === settings.auto_clear_media_days}
          onPress={(auto_clear_media_days) => patch({ auto_clear_media_days })}
        />
      )}
      <ChipSetting
        title="COMPRESS UPLOADS ABOVE"
        footer={
          settings.keep_originals
            ? 'Off while "Keep original quality" is on.'
            : 'Photos only, re-encoded to suit your upload quality. Videos and GIFs go up as they are.'
        }
        chips={SIZES}
        isChosen={(megabytes) => megabytes === settings.compress_above_mb}
        onPress={(compress_above_mb) => patch({ compress_above_mb })}
      />
      <ChipSetting
        title="CACHE SIZE LIMIT"
        footer={`Media and saved chats on this phone; the oldest go first.${using}`}
        chips={LIMITS}
        isChosen={(megabytes) => megabytes === settings.cache_limit_mb}
        onPress={(cache_limit_mb) => patch({ cache_limit_mb })}
      />
      <Section title="BEHAVIOUR">
        <PrefSwitch name="keep_originals" label="Keep original quality" />
        <PrefSwitch name="auto_save_to_gallery" label="Auto-save received media to gallery" />
        <PrefSwitch name="save_voice_notes_to_files" label="Save voice notes to Files" />
        <PrefSwitch name="delete_after_view_default" label="Default new media to view-once" />
        <PrefSwitch name="clear_cache_on_logout" label="Clear cache on sign out" />
      </Section>
      <Section title="TOOLS">
        <Row
          title="View usage & clear cache"
          icon="pie-chart-outline"
          onPress={() => router.push('/(app)/storage')}
        />
      </Section>
    </SettingsPage>
  );
}
