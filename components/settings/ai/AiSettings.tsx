/*
 * Gathers what shapes the assistant: a link to its chat, the feature switches, tone, communication
 * style, and the memory and topic lists. Two ways of storing meet here. The switches and the tone
 * are preferences of the surrounding settings page, while the style and the lists are written
 * directly for the signed-in user and need `me`.
 */
import { useRouter } from 'expo-router';
import { BlockedTopics, Interests, MemoryFacts } from '@/components/settings/ai/AiMemory';
import {
  optionsOf,
  PrefRadio,
  PrefSwitch,
  RadioSetting,
  SettingsPage,
} from '@/components/settings/page/controls';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { useMyUserId } from '@/lib/user/session';
import { getCommunicationStyle, setCommunicationStyle } from '@/queries/settings/aiMemory';

/**
 * The keys are the values of `ai_tone_preset` and the texts are what is shown, so a label can be
 * reworded freely but a new key would no longer match a stored choice.
 */
const TONES = {
  casual: 'Casual',
  formal: 'Formal',
  friendly: 'Friendly',
  professional: 'Professional',
  playful: 'Playful',
};
/**
 * Goes through `optionsOf` because `RadioSetting` is used directly for the style; `PrefRadio`
 * takes the plain map, as with `TONES`.
 */
const STYLES = optionsOf({
  auto: 'Auto',
  concise: 'Concise',
  detailed: 'Detailed',
  storytelling: 'Storytelling',
  bullet_points: 'Bullet points',
});

export function AiSettings() {
  const router = useRouter();
  // May be missing. The sections that read or write by user are then left out, and the preferences
  // above them still show.
  const me = useMyUserId();
  return (
    <SettingsPage>
      <Section>
        <Row
          title="Chat with Vantiro AI"
          subtitle="Your private assistant. It follows the style, memory facts and topics below."
          icon="sparkles-outline"
          onPress={() => router.push('/(app)/assistant')}
        />
      </Section>
      <Section>
        <PrefSwitch
          name="ai_features_enabled"
          label="AI features"
          description="Master switch for Vantiro AI, summaries, smart replies and translations"
        />
        <PrefSwitch name="ai_smart_replies" label="Smart reply suggestions" />
        <PrefSwitch
          name="ai_auto_summarize_threads"
          label="Auto-summarize long threads"
          description="Opening a chat with 20+ unread messages shows a short catch-up of what you missed"
        />
      </Section>
      <PrefRadio name="ai_tone_preset" title="Tone preset" options={TONES} />
      {me && (
        <>
          <CommunicationStyle me={me} />
          <MemoryFacts me={me} />
          <Interests me={me} />
          <BlockedTopics me={me} />
        </>
      )}
    </SettingsPage>
  );
}

/** Takes effect at once, without a save. */
function CommunicationStyle({ me }: { me: string }) {
  // Kept apart from the page's settings: it has its own load, and the choice is written by
  // `choose`.
  const style = useLoad(['ai-style'], getCommunicationStyle);
  const { write } = useWrite();
  const choose = (next: string) =>
    write('Could not save', () => setCommunicationStyle(me, next), {
      inTurn: true,
      // Shows the choice before the write has finished; the reload afterwards brings in the stored
      // value.
      atOnce: () => style.change(() => next),
      reload: style,
    });
  // "auto" is selected while the style is loading and also when none is stored.
  return (
    <RadioSetting
      title="Communication style"
      options={STYLES}
      value={style.data ?? 'auto'}
      onChange={choose}
    />
  );
}
