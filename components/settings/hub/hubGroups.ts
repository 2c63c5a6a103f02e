/*
 * Holds the link rows of the settings hub as plain data, already split into groups. The outer
 * array gives the order of the sections and each inner array the order of the rows within one.
 * `SettingsHub` maps over it directly, so adding a page to the hub means adding a `row` call here.
 * A group must not be empty, because the hub takes the first row's target as the key of the
 * section.
 */
import { ICON_COLORS } from '@/components/settings/page/controls';
import type { IconName } from '@/lib/look/icons';

interface HubRow {
  title: string;
  subtitle: string;
  icon: IconName;
  /**
   * The resolved colour, not the name of its kind, so the hub can pass it straight to the icon.
   */
  color: string;
  /**
   * Starts with a slash and leaves out the '/(app)' group, which the hub puts in front: '/bots'
   * becomes '/(app)/bots'. It also serves as the React key, so it must be unique within its group.
   */
  to: string;
}

/**
 * Takes a colour by kind, so a kind that `ICON_COLORS` lacks fails type checking. Kinds may be
 * shared: Availability and Discovery both use 'discovery' and get the same colour.
 */
const row = (
  title: string,
  subtitle: string,
  icon: IconName,
  kind: keyof typeof ICON_COLORS,
  to: string,
): HubRow => ({
  title,
  subtitle,
  icon,
  color: ICON_COLORS[kind],
  to,
});

/** The pages of the settings in their groups. */
export const hubGroups: HubRow[][] = [
  [
    row(
      'Account',
      'Email, phone, password, sessions',
      'person-circle-outline',
      'account',
      '/settings/account',
    ),
    row(
      'Chat Settings',
      'Labels, composer, swipe actions, drafts',
      'chatbubble-ellipses-outline',
      'chat',
      '/settings/chat',
    ),
    row(
      'Appearance',
      'Theme, accent, text size, density',
      'color-palette-outline',
      'appearance',
      '/settings/appearance',
    ),
    row(
      'Privacy & Security',
      'Last seen, blocks, app lock',
      'lock-closed-outline',
      'privacy',
      '/settings/privacy',
    ),
    row(
      'Notifications',
      'Sounds, quiet hours, mentions',
      'notifications-outline',
      'notifications',
      '/settings/notifications',
    ),
    row(
      'Data & Storage',
      'Auto-download, cache, backups',
      'pie-chart-outline',
      'data',
      '/settings/data-storage',
    ),
  ],
  [
    row('Calls', 'Quality, camera, noise suppression', 'call-outline', 'calls', '/settings/calls'),
    row(
      'Voice & Video',
      'Clarity boost, waveform, playback speed',
      'videocam-outline',
      'video',
      '/settings/voice-video',
    ),
    row(
      'Availability',
      'Status, auto-status, calendar, out of office',
      'time-outline',
      'discovery',
      '/settings/availability',
    ),
    row('Reactions', 'Custom, animated, sounds', 'heart-outline', 'reactions', '/settings/reactions'),
  ],
  [
    row(
      'Language & Region',
      'Date, time, measurement, RTL',
      'language-outline',
      'language',
      '/settings/language',
    ),
    row(
      'Accessibility',
      'Contrast, motion, touch targets, palette',
      'accessibility-outline',
      'accessibility',
      '/settings/accessibility',
    ),
    row('AI Assistant', 'Smart replies, tone, summaries', 'sparkles-outline', 'ai', '/settings/ai'),
    row(
      'Discovery',
      'For-you, trending, search history',
      'compass-outline',
      'discovery',
      '/settings/discovery',
    ),
  ],
  [
    row('Payments', 'Tips', 'card-outline', 'payments', '/settings/payments'),
    row(
      'Bots & webhooks',
      'Your bots, their commands and webhook links',
      'hardware-chip-outline',
      'organizations',
      '/bots',
    ),
    row('Advanced', 'Automation, sync, drafts', 'construct-outline', 'advanced', '/settings/advanced'),
  ],
];
