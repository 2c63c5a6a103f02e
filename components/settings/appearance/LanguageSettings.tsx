/*
 * Settings page for language, date and number habits, and emoji skin tone. Two kinds of control
 * share it: the Pref controls are given just the name of a setting, while the chip rows read the
 * current value from useSettings and hand a tap to patch as a one-field change. The page holds no
 * state of its own, so a chip lights up once the settings object carries the new value.
 */
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { PrefRadio, PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Section } from '@/components/ui/Row';
import { LANGUAGES } from '@/lib/settings/languages';
import type { UserPrefs } from '@/lib/settings/userPrefs';

/**
 * The language code is what gets stored and compared; the name is just what the chip shows.
 */
const LANGUAGE_CHIPS = LANGUAGES.map(({ code, name }) => ({ value: code, label: name }));
/**
 * Days count from Monday as 1 to Sunday as 7, so Sunday is 7 here and not the 0 that Date.getDay()
 * gives. The order is that of the chips, not of the numbers.
 */
const FIRST_DAYS: { value: UserPrefs['first_day_of_week']; label: string }[] = [
  { value: 1, label: 'Mon' },
  { value: 7, label: 'Sun' },
  { value: 6, label: 'Sat' },
];
/**
 * The labels differ only in the tint of one emoji, so name says the same in words.
 */
const SKIN_TONES: { value: UserPrefs['emoji_skin_tone']; label: string; name: string }[] = [
  { value: 'default', label: '👋', name: 'No skin tone' },
  { value: 'light', label: '👋🏻', name: 'Light skin' },
  { value: 'medium_light', label: '👋🏼', name: 'Medium-light skin' },
  { value: 'medium', label: '👋🏽', name: 'Medium skin' },
  { value: 'medium_dark', label: '👋🏾', name: 'Medium-dark skin' },
  { value: 'dark', label: '👋🏿', name: 'Dark skin' },
];

export function LanguageSettings() {
  const { settings, patch } = useSettings();
  // An empty or absent language counts as English. Lower case matters because the chips test with
  // startsWith: a stored 'EN-us' becomes 'en-us', which still lights the chip whose code is 'en'.
  // An exact comparison would leave a value with a region without a chosen chip.
  const language = (settings.app_language || 'en').toLowerCase();
  return (
    <SettingsPage>
      <ChipSetting
        title="MY LANGUAGE"
        footer="Messages are translated into this language and read aloud in it. The app's own menus are in English."
        chips={LANGUAGE_CHIPS}
        isChosen={(code) => language.startsWith(code)}
        onPress={(app_language) => patch({ app_language })}
      />
      <PrefRadio
        name="date_format"
        title="Date format"
        options={{ auto: 'Auto', mdy: 'MM/DD/YYYY', dmy: 'DD/MM/YYYY', ymd: 'YYYY-MM-DD' }}
      />
      <PrefRadio
        name="time_format"
        title="Time format"
        options={{ auto: 'Auto', '12h': '12-hour', '24h': '24-hour' }}
      />
      <PrefRadio
        name="measurement_system"
        title="Measurement system"
        options={{ auto: 'Auto', metric: 'Metric', imperial: 'Imperial' }}
      />
      <ChipSetting
        title="FIRST DAY OF WEEK"
        chips={FIRST_DAYS}
        isChosen={(day) => day === settings.first_day_of_week}
        onPress={(first_day_of_week) => patch({ first_day_of_week })}
      />
      <ChipSetting
        title="EMOJI SKIN TONE"
        chips={SKIN_TONES}
        isChosen={(tone) => tone === settings.emoji_skin_tone}
        onPress={(emoji_skin_tone) => patch({ emoji_skin_tone })}
      />
      <Section>
        <PrefSwitch
          name="prefer_rtl_layout"
          label="RTL layout"
          description="Right-to-left for Arabic / Hebrew / Persian"
        />
        <PrefSwitch
          name="translate_incoming"
          label="Translate incoming messages"
          description="Messages written in another language get a translation underneath (uses AI)"
        />
      </Section>
    </SettingsPage>
  );
}
