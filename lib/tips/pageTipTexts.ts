/*
 * Holds the texts of the cards that introduce the app's main pages, with the data that decides who
 * gets to see which item. It is data and types alone: chooseTip in pageTips.ts compares a page's
 * version and its items' since with what the user last closed, and drops the phoneOnly items in a
 * browser. What is left goes into an ActiveTip together with the page's whole definition. The page
 * names serve both as the PageKey type and as the keys under which the user's progress is stored,
 * so they outlive a single run of the app.
 */
import type { IconName } from '@/lib/look/icons';

/**
 * One line of a card. The two optional fields steer the choice and the others are there to be
 * shown. chooseTip copies each item and adds isNew to the copy, so the objects in PAGE_TIPS stay
 * as they are written here and can be shared by every visit.
 */
export interface PageTipItem {
  icon: IconName;
  /** One of a kind on its page. */
  title: string;
  /**
   * Plain text, so a path such as "Privacy → Privacy checkup" is tied to its screen by nothing but
   * the wording. When a setting moves or gets another name, the compiler won't point here.
   */
  body: string;
  /** The version of the page's tips that added it; 1 when left out. */
  since?: number;
  /** Tells of something that a browser can't do. */
  phoneOnly?: true;
}

/**
 * The version starts at 1, because a stored 0 means that the card was never closed: a page with
 * version 0 would introduce itself again after each closing. Say a page goes from 1 to 2 and gains
 * an item with since: 2. Someone who closed version 1 then sees that item alone, since 2 > 1 while
 * the older items count as 1. A newcomer gets the whole list as an introduction, with nothing
 * marked as new.
 */
export interface PageTipDef {
  title: string;
  icon: IconName;
  /** Raised whenever items are added, so that people who know the page see those alone. */
  version: number;
  /**
   * Shown in this order, which filtering and marking both keep. At least one item has to be
   * without phoneOnly: chooseTip doesn't check whether its filter left anything, so a page with
   * phone-only items alone would bring up an empty card in a browser.
   */
  items: PageTipItem[];
  /**
   * Belongs to the page and not to an item, so it comes with the card in each mode, also when only
   * added items are listed. The href is a plain string here, so this type doesn't check that the
   * route exists.
   */
  action?: { label: string; href: string };
}

/**
 * With "satisfies" each entry is checked against PageTipDef while the object keeps its exact keys;
 * a type annotation would widen them to string, and PageKey with them. The keys are also written
 * to the phone as part of the stored states. Renaming one makes that page unknown to everybody, so
 * it introduces itself again, and the old entry stays in storage without use.
 */
export const PAGE_TIPS = {
  inbox: {
    title: 'Your chats',
    icon: 'chatbubbles',
    version: 1,
    items: [
      {
        icon: 'albums-outline',
        title: 'Stories up top',
        body: 'Pull the list down to open stories; scroll up and they tuck away.',
      },
      {
        icon: 'hand-left-outline',
        title: 'Long-press a chat',
        body: 'Pin it to the top, mute it, or mark it read or unread.',
      },
      {
        icon: 'funnel-outline',
        title: 'Folder tabs',
        body: 'Swipe the tabs under the title to switch between All, Unread, Groups, DMs and your folders.',
      },
      {
        icon: 'add-circle-outline',
        title: 'Start something new',
        body: 'The + button starts a chat, a group or a channel, or opens Saved Messages.',
      },
    ],
  },
  chat: {
    title: 'Inside a chat',
    icon: 'chatbubble-ellipses',
    version: 1,
    items: [
      {
        icon: 'hand-left-outline',
        title: 'Long-press a message',
        body: 'React, reply, forward, star, pin, copy or delete it.',
      },
      {
        icon: 'arrow-undo-outline',
        title: 'Swipe to reply',
        body: 'Swipe a bubble to reply. Pick what each swipe does in Settings → Chat.',
      },
      {
        icon: 'images-outline',
        title: 'Several photos at once',
        body: 'Choose up to 10 photos or videos from your library; they send in order.',
      },
      {
        icon: 'calendar-outline',
        title: 'Jump to a date',
        body: 'Tap the date at the top of the thread to jump to an earlier day.',
      },
      {
        icon: 'contract-outline',
        title: 'Keep chatting on a call',
        body: 'Minimise a call with the arrow, keep chatting and drag the small window anywhere.',
      },
    ],
  },
  calls: {
    title: 'Calls',
    icon: 'call',
    version: 1,
    action: { label: 'Call settings', href: '/(app)/settings/calls' },
    items: [
      {
        icon: 'time-outline',
        title: 'Your call history',
        body: 'Missed, incoming and outgoing calls with how long they lasted.',
      },
      {
        icon: 'contract-outline',
        title: 'Minimise any call',
        body: 'Tap the arrow on a call to shrink it and use the rest of the app.',
      },
      { icon: 'move-outline', title: 'Move the video', body: 'Drag the small video window to any corner.' },
    ],
  },
  live: {
    title: 'Live',
    icon: 'radio',
    version: 1,
    items: [
      {
        icon: 'videocam-outline',
        title: 'Go live',
        body: 'Stream to your followers. Lock a stream for subscribers or a coin price.',
      },
      {
        icon: 'eye-outline',
        title: 'Watch and react',
        body: 'Join any live stream and chat with everyone watching.',
      },
      {
        icon: 'contract-outline',
        title: 'Keep it running',
        body: 'Minimise a stream and keep watching while you chat.',
      },
    ],
  },
  'voice-rooms': {
    title: 'Rooms',
    icon: 'mic',
    version: 1,
    items: [
      {
        icon: 'mic-outline',
        title: 'Drop-in voice rooms',
        body: 'Start a room on any topic, or join one that is live.',
      },
      {
        icon: 'hand-right-outline',
        title: 'Raise your hand',
        body: 'Ask to speak; hosts bring people up to the stage.',
      },
      {
        icon: 'contract-outline',
        title: 'Minimise the room',
        body: 'Keep listening while you move around the app.',
      },
    ],
  },
  communities: {
    title: 'Drels',
    icon: 'people-circle',
    version: 1,
    items: [
      {
        icon: 'people-outline',
        title: 'Groups under one roof',
        body: 'A drel brings related groups and channels together.',
      },
      {
        icon: 'add-circle-outline',
        title: 'Start your own',
        body: 'Create a drel, add a description, and others can join it.',
      },
    ],
  },
  settings: {
    title: 'Settings',
    icon: 'settings',
    version: 1,
    items: [
      {
        icon: 'shield-checkmark-outline',
        title: 'Privacy checkup',
        body: 'Privacy → Privacy checkup walks you through the settings that matter most.',
      },
      {
        icon: 'lock-closed-outline',
        title: 'App lock',
        body: 'Account → App lock hides everything behind your fingerprint, face or passcode.',
        phoneOnly: true,
      },
      {
        icon: 'notifications-outline',
        title: 'Notifications',
        body: 'Choose what alerts you, and hide message previews on your lock screen.',
      },
    ],
  },
  privacy: {
    title: 'Privacy',
    icon: 'shield-checkmark',
    version: 1,
    items: [
      {
        icon: 'eye-off-outline',
        title: 'You decide who sees what',
        body: 'Last seen, online status, read receipts, profile photo, phone number and bio.',
      },
      {
        icon: 'people-outline',
        title: 'Who can add you to groups',
        body: "Everyone, only your contacts, or nobody. People you don't allow can't add you.",
      },
      { icon: 'call-outline', title: 'Who can reach you', body: 'Limit who can message and call you.' },
    ],
  },
  profile: {
    title: 'Your profile',
    icon: 'person-circle',
    version: 1,
    action: { label: 'Who can see my profile', href: '/(app)/settings/privacy' },
    items: [
      { icon: 'camera-outline', title: 'Photo and cover', body: 'Tap your photo or cover to change it.' },
      {
        icon: 'happy-outline',
        title: 'Mood and availability',
        body: 'Show a mood emoji or a custom status message.',
      },
      { icon: 'qr-code-outline', title: 'Your QR code', body: 'Let friends scan it to find you instantly.' },
    ],
  },
  wallet: {
    title: 'Wallet',
    icon: 'wallet',
    version: 1,
    items: [
      {
        icon: 'add-circle-outline',
        title: 'Top up',
        body: 'Add money to your wallet with the payment method you choose.',
      },
      {
        icon: 'gift-outline',
        title: 'Coins and gifts',
        body: 'Use coins to tip creators and send gifts.',
      },
    ],
  },
  discover: {
    title: 'Find friends',
    icon: 'person-add',
    version: 1,
    action: { label: 'Discovery settings', href: '/(app)/settings/discovery' },
    items: [
      {
        icon: 'people-outline',
        title: 'From your contacts',
        body: 'See which of your contacts are already on Vantiro.',
        phoneOnly: true,
      },
      {
        icon: 'qr-code-outline',
        title: 'Scan a QR code',
        body: "Scan a friend's code to add them in one step.",
      },
      {
        icon: 'share-social-outline',
        title: 'Invite friends',
        body: 'Send an invite link to anyone not here yet.',
      },
    ],
  },
} satisfies Record<string, PageTipDef>;

/**
 * Follows the object above, so a new page needs no second list: adding its entry is enough for
 * enterPage and usePageTips to accept the name, and removing one turns the calls that still use it
 * into compile errors.
 */
export type PageKey = keyof typeof PAGE_TIPS;
