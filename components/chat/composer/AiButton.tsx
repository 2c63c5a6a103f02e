/*
 * Offers AI changes to the draft through action sheets and writes the result back into the chat
 * store. A chosen rewrite or language goes through `run`, which asks the service, checks that the
 * draft is still the same, and then replaces it. The draft from before the last change stays in
 * local state, which is what makes the undo entry appear. The button shows only while AI features
 * are on and the draft is not blank.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { tap } from '@/lib/feedback/haptics';
import { touch } from '@/lib/look/a11y';
import { useSurfaceColors } from '@/lib/look/theme';
import { myLanguageName } from '@/lib/settings/languages';
import { usePrefs } from '@/lib/settings/prefs';
import { aiFailure, rewriteDraft, translateText } from '@/queries/assistant/ai';

const REWRITES = [
  { label: 'Fix grammar', icon: 'checkmark-done-outline', action: 'grammar' },
  { label: 'Shorter', icon: 'contract-outline', action: 'shorter' },
  { label: 'Formal', icon: 'briefcase-outline', action: 'formal' },
  { label: 'Friendly', icon: 'happy-outline', action: 'friendly' },
] as const;
const LANGUAGES = ['English', 'Shona', 'Ndebele', 'French', 'Portuguese', 'Spanish', 'Swahili'];
/**
 * With a language outside the list there would be eight names, so the last one, Swahili, drops
 * out. With French as one's own, it moves to the front and all seven stay.
 */
const MOST_LANGUAGES = 7;

/** My own language first. */
const languageChoices = (mine: string): string[] =>
  [mine, ...LANGUAGES.filter((name) => name !== mine)].slice(0, MOST_LANGUAGES);

/** Rewrites or translates what stands in the field, and takes it back again. */
export function AiButton() {
  const chat = useChatStore();
  const colors = useSurfaceColors();
  const sheet = useActionSheet();
  const isOn = usePrefs().ai_features_enabled;
  const isBlank = useChat((state) => !state.text.trim());
  const [busy, setBusy] = useState(false);
  // The draft before the latest AI change; null means there is nothing to undo. An empty string
  // would still count as a draft, hence the comparison with null further down.
  const [before, setBefore] = useState<string | null>(null);
  const [asksLanguage, setAsksLanguage] = useState(false);

  // `action` is either a key from `REWRITES` or the name of a language: "shorter" goes to
  // `rewriteDraft`, "French" to `translateText`.
  const run = async (action: string) => {
    // Kept untrimmed, because it is compared with the store after the wait and later restored by
    // undo exactly as it was typed.
    const { text } = chat.getState();
    if (!text.trim() || busy) return;
    setBusy(true);
    const isRewrite = REWRITES.some((rewrite) => rewrite.action === action);
    // A rejected request becomes null, so it ends in the same alert as a blank answer and
    // `setBusy(false)` is reached either way.
    const answer = await (isRewrite ? rewriteDraft : translateText)(text.trim(), action).catch(() => null);
    setBusy(false);
    if (!answer?.trim())
      return showAlert('AI unavailable', aiFailure('Could not change your message right now.'));
    // What was typed meanwhile counts more than an answer to the old text.
    if (chat.getState().text !== text) return toast('You went on writing, so your text stays as it is');
    // Each successful change overwrites this, so undo goes back one step, not to the very first
    // draft.
    setBefore(text);
    chat.setState({ text: answer.trim() });
  };

  const chooseLanguage = () =>
    sheet.show({
      title: 'Translate to',
      actions: [
        ...languageChoices(myLanguageName()).map(
          (name): ActionSheetAction => ({ label: name, icon: 'language-outline', onPress: () => run(name) }),
        ),
        { label: 'Other language…', icon: 'create-outline', onPress: () => setAsksLanguage(true) },
      ],
    });

  const open = () => {
    tap();
    const undo = () => {
      chat.setState({ text: before ?? '' });
      setBefore(null);
    };
    sheet.show({
      title: 'AI',
      actions: [
        ...(before === null
          ? []
          : [{ label: 'Undo AI change', icon: 'arrow-undo-outline', onPress: undo } as const]),
        ...REWRITES.map(({ label, icon, action }) => ({ label, icon, onPress: () => run(action) })),
        { label: 'Translate to…', icon: 'language-outline', onPress: chooseLanguage },
      ],
    });
  };

  // The language prompt stands outside the condition for the button, so it stays mounted when the
  // button disappears.
  return (
    <>
      {isOn && !isBlank && (
        <Pressable
          onPress={open}
          disabled={busy}
          hitSlop={touch(4)}
          accessibilityRole="button"
          accessibilityLabel="AI: fix, shorten, change tone or translate"
          aria-busy={busy}
          style={({ pressed }) => [styles.button, pressed && { opacity: 0.6 }]}
        >
          <Ionicons
            name={busy ? 'hourglass-outline' : 'sparkles-outline'}
            size={19}
            color={busy ? colors.muted : colors.accent}
          />
        </Pressable>
      )}
      <TextPromptModal
        visible={asksLanguage}
        title="Translate to"
        message="Type the language to translate your message into."
        placeholder="For example: Italian"
        maxLength={40}
        submitLabel="Translate"
        onClose={() => setAsksLanguage(false)}
        onSubmit={(language) => {
          // Closes the prompt before the request starts; progress then shows as the hourglass on
          // the button.
          setAsksLanguage(false);
          run(language);
        }}
      />
    </>
  );
}

const styles = StyleSheet.create({
  button: { width: 38, height: 40, alignItems: 'center', justifyContent: 'center' },
});
