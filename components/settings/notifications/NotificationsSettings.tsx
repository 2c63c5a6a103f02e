/*
 * Gathers the notification settings on one page: snoozing, links to related pages, switches, quiet
 * hours, keywords and default levels. Most controls are bound to a setting by name alone. The
 * keyword fields and the quiet hours instead read `settings` and send the changed fields through
 * `patch`. `QuietHours` is kept apart because its times are minutes after midnight that need
 * formatting and wrapping.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { KEYWORDS_LENGTH, KeywordsField } from '@/components/settings/notifications/KeywordsField';
import { NotifyAbout } from '@/components/settings/notifications/NotifyAbout';
import { SnoozeAll } from '@/components/settings/notifications/SnoozeAll';
import { PrefRadio, PrefSwitch, SettingsPage } from '@/components/settings/page/controls';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Row, Section } from '@/components/ui/Row';
import { TextField } from '@/components/ui/TextField';
import { space } from '@/lib/look/theme';
import { twoDigits } from '@/lib/time/time';

/**
 * Minutes in a day. Quiet-hour times are taken modulo this, which keeps them between 0 and 1439.
 */
const DAY = 1440;
/**
 * Minutes added by one tap. A day holds 48 such steps, so 48 taps bring a set time back to where
 * it began.
 */
const STEP = 30;

/**
 * Compares with `null` because 0 is a real time, midnight. 1350 gives 22 and 30, shown as 22:30,
 * while an unset time shows a dash.
 */
const clock = (minute: number | null) =>
  minute === null ? '—' : [Math.floor(minute / 60), minute % 60].map(twoDigits).join(':');

export function NotificationsSettings() {
  const router = useRouter();
  // The keyword settings come in two shapes. `muted_keywords` is one text, stored just as typed,
  // so a plain `TextField` is enough. The priority and mention keywords are arrays, and
  // `KeywordsField` turns the typed text into a list before it reaches `patch`. The three fields
  // share the length limit `KEYWORDS_LENGTH`.
  const { settings, patch } = useSettings();
  return (
    <SettingsPage>
      <SnoozeAll />
      <Section>
        <Row
          title="Priority people"
          subtitle="Always notify me about these people, even in quiet hours and muted chats"
          icon="star-outline"
          onPress={() => router.push('/(app)/priority-senders')}
        />
        <Row
          title="Notification history"
          subtitle="Follows, likes and reactions we told you about"
          icon="time-outline"
          onPress={() => router.push('/(app)/settings/notification-history')}
        />
      </Section>
      <Section>
        <PrefSwitch
          name="hide_notification_preview"
          label="Hide notification preview"
          description={'Show only "New message" instead of sender + content'}
        />
        <PrefSwitch name="silence_unknown_senders" label="Silence unknown senders" />
        <PrefSwitch name="notify_only_priority_senders" label="Only notify priority senders" />
      </Section>
      <NotifyAbout />
      <QuietHours />
      <Section title="WHAT TRIGGERS A NOTIFICATION">
        <PrefSwitch
          name="notify_mentions_only"
          label="Mentions only"
          description="Groups and channels notify you only when someone @mentions you"
        />
        <PrefSwitch
          name="notify_replies_only"
          label="Replies only"
          description="Groups and channels notify you only for replies to your messages (and mentions)"
        />
        <PrefSwitch name="notify_first_message_only" label="First message only per chat" />
        <PrefSwitch name="notify_during_call" label="Notify during calls" />
      </Section>
      <Section title="PRESENTATION">
        <PrefSwitch name="notify_show_sender_name" label="Show sender name" />
        <PrefSwitch name="notify_show_avatar" label="Show avatar" />
        <PrefSwitch name="notify_show_message_text" label="Show message text" />
        <PrefSwitch
          name="notify_bundle_count_only"
          label="Bundle: count only"
          description={'Collapse multiple notifications into "N new messages"'}
        />
        <PrefSwitch
          name="notify_smart_summary"
          label="Smart summary"
          description="Use AI to summarise unread chats in the notification body"
        />
        <PrefSwitch
          name="notify_inline_reply"
          label="Inline reply"
          description="Reply from the notification on Android"
        />
        <PrefSwitch
          name="notify_group_summary"
          label="Daily group summary"
          description="Each evening, which of your groups and channels have unread messages"
        />
        <PrefSwitch name="notify_in_app_sound" label="In-app sound" />
        <PrefSwitch name="notify_in_app_vibration" label="In-app vibration" />
      </Section>
      <Section title="KEYWORDS">
        <View style={styles.keywords}>
          <TextField
            label="Muted keywords (no notification)"
            placeholder="lunch, weekend, friday"
            autoCapitalize="none"
            maxLength={KEYWORDS_LENGTH}
            value={settings.muted_keywords}
            onChangeText={(muted_keywords) => patch({ muted_keywords })}
          />
          <KeywordsField
            label="Priority keywords (always notify)"
            placeholder="urgent, asap, fire"
            words={settings.notify_priority_keywords}
            onChange={(notify_priority_keywords) => patch({ notify_priority_keywords })}
          />
          <KeywordsField
            label="Mention keywords (treat as @-mention)"
            placeholder="my-name, my-handle"
            words={settings.notify_mention_keywords}
            onChange={(notify_mention_keywords) => patch({ notify_mention_keywords })}
          />
        </View>
      </Section>
      <PrefRadio
        name="push_priority"
        title="Push priority"
        options={{ default: 'Default', high: 'High', critical: 'Critical' }}
      />
      <PrefRadio
        name="group_default_notify"
        title="Group default"
        options={{ all: 'All messages', mentions: 'Mentions only', muted: 'Muted' }}
      />
      <PrefRadio
        name="channel_default_notify"
        title="Channel default"
        options={{ all: 'All posts', highlights: 'Highlights only', muted: 'Muted' }}
      />
    </SettingsPage>
  );
}

/** Each tap moves a time on by half an hour, around the clock. */
function QuietHours() {
  // Start and end are changed separately, and a tap on one sends only that field. Nothing here
  // compares them, so the end may be the smaller number, as in 22:30 to 07:30.
  const { settings, patch } = useSettings();
  // Each is a minute of the day, or `null` when not set; one can be set without the other.
  const { dnd_start_minute: start, dnd_end_minute: end } = settings;
  // An unset start counts from 22:00, so the first tap gives 1320 + 30 = 1350, or 22:30. An unset
  // end counts from 07:00 and becomes 450, or 07:30. At 23:30 the sum is 1440, which wraps to 0.
  // The fallback must be `??`: with `||`, a tap at midnight would jump to 22:30 instead of moving
  // to 00:30. The row that clears both times uses strict checks for the same reason, so it also
  // appears when the only time set is midnight.
  return (
    <Section title="QUIET HOURS">
      <Row
        title="Start"
        value={clock(start)}
        hint="Half an hour later"
        onPress={() => patch({ dnd_start_minute: ((start ?? 22 * 60) + STEP) % DAY })}
      />
      <Row
        title="End"
        value={clock(end)}
        hint="Half an hour later"
        onPress={() => patch({ dnd_end_minute: ((end ?? 7 * 60) + STEP) % DAY })}
      />
      {(start !== null || end !== null) && (
        <Row
          title="No quiet hours"
          accessory={null}
          onPress={() => patch({ dnd_start_minute: null, dnd_end_minute: null })}
        />
      )}
      <PrefSwitch name="notify_silent_on_dnd" label="Stay silent on DND" />
      <PrefSwitch
        name="notify_weekdays_only"
        label="Weekdays only"
        description="Saturdays and Sundays stay quiet, except when you're mentioned"
      />
    </Section>
  );
}

/**
 * The section's rows are followed here by bare text fields, so this wrapper supplies their padding
 * and spacing.
 */
const styles = StyleSheet.create({ keywords: { gap: space.l, padding: space.l } });
