/*
 * Settings page for reading, writing and reacting in chats. It mixes three scopes: preferences
 * that go through the page's settings, habits of this phone that have their own hooks and setters,
 * and one action that clears chats right away. The first kind is drawn by ChatSettings itself, the
 * other two by OnThisPhone and ClearChats, which take nothing from it. Chat labels are kept on a
 * screen of their own, reached from the first row.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { EmojiGlyph } from '@/components/message/emoji/EmojiGlyph';
import { ChipSetting } from '@/components/settings/page/ChipSetting';
import { PrefRadio, PrefSwitch, RadioSetting, SettingsPage } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { space } from '@/lib/look/theme';
import { CHAT_SWIPE_OPTIONS, setChatSwipe, useChatSwipe } from '@/lib/settings/chatSwipe';
import { EMOJI_STYLE_OPTIONS, setEmojiStyle, useEmojiStyle } from '@/lib/settings/emojiStyle';
import { countOf } from '@/lib/text/amounts';
import { clearAllChatsForMe } from '@/services/chat/clearChats';

/**
 * Seconds. Zero is falsy and so reads 'Instant', while 3 reads '3s'.
 */
const DELAYS = [0, 3, 10, 30, 60].map((value) => ({ value, label: value ? `${value}s` : 'Instant' }));
/**
 * One of these is chosen at a time. A stored emoji that isn't in the list lights no chip.
 */
const DOUBLE_TAPS = ['❤️', '👍', '😂', '😮', '😢', '🙏', '🔥', '🎉'];
/**
 * Several of these can be chosen together. The order here is that of the chips, not that of the
 * stored reactions.
 */
const QUICK = ['❤️', '👍', '👎', '😂', '😮', '😢', '🙏', '🔥', '🎉', '👏', '💯', '🤔'];
/**
 * Each emoji also serves as its React key, so none may appear twice.
 */
const SAMPLE = ['😀', '😂', '❤️', '👍', '🔥', '🎉', '🥳', '🙏'];
/**
 * Shared by both swipe directions of a message. The keys are the values of the setting and the
 * texts are what is shown, so a text can be reworded freely but a changed key no longer matches
 * stored values.
 */
const SWIPES = { reply: 'Reply', forward: 'Forward', star: 'Star', delete: 'Delete', none: 'None' };

/**
 * The emoji is both the stored value and the label.
 */
const emojiChips = (emojis: string[]) => emojis.map((value) => ({ value, label: value }));

/**
 * Two rows need more than a setting name. If location_share_default is 'nobody', the location
 * switch is replaced by a disabled row that is always off and whose handler does nothing. The
 * stored composer_show_location is left as it was, so the earlier choice shows again once sharing
 * is open.
 */
export function ChatSettings() {
  const router = useRouter();
  const { settings, patch } = useSettings();
  const quick = settings.quick_reactions;
  // Takes the emoji out if it is there and adds it at the end if not, so the stored order is the
  // order of picking. From 👍 🔥, tapping 👍 leaves 🔥, and tapping it again gives 🔥 👍. A new array is
  // built each time, as the one in the settings must not be changed directly. Removing the last
  // emoji stores an empty list.
  const toggleQuick = (emoji: string) =>
    patch({
      quick_reactions: quick.includes(emoji) ? quick.filter((one) => one !== emoji) : [...quick, emoji],
    });
  return (
    <SettingsPage>
      <Section>
        <Row
          title="Chat labels"
          subtitle="Your own coloured tags for chats, to filter the chat list"
          icon="pricetags-outline"
          onPress={() => router.push('/(app)/chat-labels')}
        />
      </Section>
      <Section title="READING & RECEIPTS">
        <PrefSwitch name="mark_read_on_scroll" label="Mark read when scrolled past" />
        <PrefSwitch name="mark_read_on_focus" label="Mark read when chat focused" />
        <PrefSwitch name="mark_read_on_reply" label="Mark read when you reply" />
        <PrefSwitch name="mark_read_on_react" label="Mark read when you react" />
        <PrefSwitch name="send_typing_indicator" label="Send typing indicator" />
        <PrefSwitch name="show_others_typing" label="Show others' typing" />
        <PrefSwitch name="show_others_read_receipts" label="Show others' read receipts" />
        <PrefSwitch name="show_others_online" label="Show others' online" />
        <PrefSwitch name="show_others_last_seen" label="Show others' last seen" />
      </Section>
      <ChipSetting
        title="READ-RECEIPT DELAY"
        chips={DELAYS}
        isChosen={(seconds) => seconds === settings.read_receipt_delay_seconds}
        onPress={(read_receipt_delay_seconds) => patch({ read_receipt_delay_seconds })}
      />
      <Section title="COMPOSER">
        <PrefSwitch name="composer_show_voice_button" label="Show voice button" />
        <PrefSwitch name="composer_show_attach_button" label="Show attach button" />
        {settings.location_share_default === 'nobody' ? (
          <Row
            disabled
            title="Show location attach"
            subtitle="Sharing a location is not open to your account"
            on={false}
            onChange={() => {}}
          />
        ) : (
          <PrefSwitch name="composer_show_location" label="Show location attach" />
        )}
        <PrefSwitch name="composer_show_polls" label="Show polls" />
        <PrefSwitch name="composer_show_mention_hints" label="Show @-mention hints" />
        <PrefSwitch name="composer_send_voice_on_hold" label="Hold-to-record voice notes" />
        <PrefSwitch name="format_markdown" label="Format markdown" />
        <PrefSwitch name="enter_to_send_on_web" label="Enter to send (web)" />
      </Section>
      <PrefRadio
        name="send_button_empty_action"
        title="Send button when input is empty"
        options={{ voice: 'Hold to record voice', camera: 'Open camera', hidden: 'Hide the button' }}
      />
      <PrefRadio name="swipe_left_action" title="Swipe a message left" options={SWIPES} />
      <PrefRadio name="swipe_right_action" title="Swipe a message right" options={SWIPES} />
      <ChipSetting
        title="DOUBLE-TAP REACTION"
        chips={emojiChips(DOUBLE_TAPS)}
        isChosen={(emoji) => emoji === settings.double_tap_emoji}
        onPress={(double_tap_emoji) => patch({ double_tap_emoji })}
      />
      <ChipSetting
        many
        title="QUICK REACTIONS"
        chips={emojiChips(QUICK)}
        isChosen={(emoji) => quick.includes(emoji)}
        onPress={toggleQuick}
      />
      <OnThisPhone />
      <ClearChats />
    </SettingsPage>
  );
}

/** Habits of this phone; they change at once. */
function OnThisPhone() {
  // Comes from its own hook and not from useSettings, and the radio calls the setter directly
  // without patch. The sample row below the choice lets the styles be compared without opening a
  // chat.
  const emojiStyle = useEmojiStyle();
  // Left and right are kept in one object, but each radio hands over just the side it changes.
  // These swipes act on a row of the chat list; the ones above act on a message.
  const swipe = useChatSwipe();
  return (
    <>
      <RadioSetting
        title="Emoji style"
        options={EMOJI_STYLE_OPTIONS}
        value={emojiStyle}
        onChange={setEmojiStyle}
      />
      <Section>
        <View accessible accessibilityLabel="Emoji style sample" style={styles.sample}>
          {SAMPLE.map((emoji) => (
            <EmojiGlyph key={emoji} emoji={emoji} size={24} />
          ))}
        </View>
      </Section>
      <RadioSetting
        title="Swipe a chat left"
        options={CHAT_SWIPE_OPTIONS}
        value={swipe.left}
        onChange={(left) => setChatSwipe({ left })}
      />
      <RadioSetting
        title="Swipe a chat right"
        options={CHAT_SWIPE_OPTIONS}
        value={swipe.right}
        onChange={(right) => setChatSwipe({ right })}
      />
    </>
  );
}

/**
 * Asks first, clears second and reports last. The row is disabled while the clearing runs, so a
 * second tap can't start it again.
 */
function ClearChats() {
  const { write, busy: clearing } = useWrite();
  const clearAll = async () => {
    // Gives something falsy if the clearing failed, and then the alert with the count is skipped.
    // The count comes from the finished action itself, so it tells what was cleared and not what
    // was on a list beforehand.
    const cleared = await write('Could not clear your chats', clearAllChatsForMe);
    if (cleared) showAlert('Chats cleared', `${countOf(cleared.value.chats, 'chat')} cleared.`);
  };
  // Kept apart from clearAll so that nothing is touched until the dialog has been answered. Since
  // the clearing can't be undone, this must stay the row's handler.
  const confirmClearAll = async () => {
    const isSure = await confirmDestructive(
      'Clear all chats?',
      'Every message in every chat is removed for you. Others still see their copies. Saved Messages stay. This can’t be undone.',
      'Clear all',
    );
    // Not awaited: the work goes on after this handler ends, and the row follows it through the
    // clearing flag.
    if (isSure) clearAll();
  };
  return (
    <Section title="CLEAR CHATS">
      <Row
        title={clearing ? 'Clearing…' : 'Clear all chats'}
        subtitle="Removes every message in every chat for you only"
        icon="trash-outline"
        destructive
        disabled={clearing}
        onPress={confirmClearAll}
      />
    </Section>
  );
}

const styles = StyleSheet.create({
  sample: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m, padding: space.l },
});
