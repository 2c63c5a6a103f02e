/*
 * Holds the tour's slides as plain data, in the order they are shown. The array is built once,
 * when the module loads, and that is also when the contacts check picks the wording of the
 * permissions slide. The tour screen draws the entries and adds controls to two of them by key.
 */
import type { IconName } from '@/lib/look/icons';
import { hasContacts } from '@/platform/contacts';

export interface TourSlide {
  /**
   * Must be unique, as it tells the pages apart. Renaming 'profile' or 'permissions' also means
   * changing the tour screen, which compares with these words.
   */
  key: string;
  title: string;
  body: string;
  icon: IconName;
  /**
   * Both ends of the ring's gradient. The same colour twice gives an even ring, as on the
   * 'profile' slide.
   */
  accent: [string, string];
  /**
   * Chips below the text, each a pair of icon and label. Without this field no row is drawn.
   */
  highlights?: [icon: IconName, label: string][];
}

/**
 * The position matters: the last entry gets the finishing button in place of 'Next', so 'done'
 * belongs at the end and new slides go before it.
 */
export const TOUR_SLIDES: TourSlide[] = [
  {
    key: 'welcome',
    title: 'Welcome to Vantiro',
    body: "Let's take a quick tour through what you can do here — it'll take less than a minute.",
    icon: 'sparkles',
    accent: ['#2563EB', '#14B8A6'],
  },
  {
    key: 'profile',
    title: 'Make it yours',
    body: 'Add a photo and cover so your friends recognise you right away.',
    icon: 'person-circle',
    accent: ['#3B82F6', '#3B82F6'],
  },
  {
    key: 'permissions',
    title: 'Stay in the loop',
    body: hasContacts()
      ? 'Allow notifications and contact access so you never miss a message and we can suggest friends already on Vantiro.'
      : 'Allow notifications so you never miss a message.',
    icon: 'notifications',
    accent: ['#2DD4BF', '#2563EB'],
  },
  {
    key: 'chat',
    title: 'Chat your way',
    body: 'Voice notes, video, polls, reactions, threads, scheduled and disappearing messages, all built in.',
    icon: 'chatbubbles',
    accent: ['#2563EB', '#06B6D4'],
    highlights: [
      ['mic', 'Voice notes'],
      ['videocam', 'Video calls'],
      ['time', 'Disappearing'],
      ['flame', 'Reactions'],
    ],
  },
  {
    key: 'creator',
    title: 'Go live together',
    body: 'Stream to your followers, host voice and video rooms, and start your own channel.',
    icon: 'radio',
    accent: ['#F59E0B', '#EF4444'],
    highlights: [
      ['radio', 'Go live'],
      ['mic', 'Voice rooms'],
      ['videocam', 'Video rooms'],
      ['megaphone', 'Channels'],
    ],
  },
  {
    key: 'lifestyle',
    title: 'More than messaging',
    body: 'Journal, shopping lists, recipes, reminders, household care and saved bookmarks — all in one app.',
    icon: 'leaf',
    accent: ['#10B981', '#3B82F6'],
    highlights: [
      ['book', 'Journal'],
      ['basket', 'Shopping'],
      ['restaurant', 'Recipes'],
      ['alarm', 'Reminders'],
    ],
  },
  {
    key: 'done',
    title: "You're all set",
    body: 'Jump in and start a conversation. Everything else is in the side menu.',
    icon: 'checkmark-circle',
    accent: ['#10B981', '#2563EB'],
  },
];
