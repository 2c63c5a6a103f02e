/*
 * Holds the texts, icons and colours of the news cards, grouped by the build that brought them.
 * `cardsAfter` picks the releases between the build last seen and the installed one and joins
 * their cards, while `latestWhatsNew` takes the first release that the installed build has
 * reached. The carousel then draws one page per card and reads nothing else about it. The list is
 * plain data inside the app, so a new or changed card reaches people only with the code that
 * carries it, and the tests count releases, cards and link labels, so they change along with it.
 */
import type { IconName } from '@/lib/look/icons';

/**
 * One page of the carousel. Everything but `tryIt` is required, because the page draws each part
 * without a fallback. A card knows nothing of its build: once `cardsAfter` has joined several
 * releases, only the newest build number is kept beside the cards. With cards from builds 30 and
 * 31 together, the label above them reads "Build 31" on every page, so a text shouldn't count on
 * its own build number being in view.
 */
export interface WhatsNewCard {
  /**
   * The main glyph, drawn in white on the disc in the middle of the hero, at 0.46 of the disc's
   * size: 61 on the largest disc of 132 and 26 on the smallest of 56. A glyph with very fine
   * detail is hard to make out at the lower end. The same icon may stand on several cards, since
   * it isn't used as a key.
   */
  icon: IconName;
  /** Small glyphs around the main one. */
  extras: [IconName, IconName, IconName];
  /**
   * The two ends of the hero's gradient, in order. The first one is used again for the three small
   * glyphs, which lie on white circles, so it has to stand out against white. The main glyph and
   * the labels at the top are white and lie over the gradient itself, so both colours need to be
   * dark enough for them. In dark mode a veil of 18 percent black covers the gradient, but not the
   * small glyphs, which keep the plain colour.
   */
  colors: [string, string];
  /**
   * The heading of the page, and also the React key of both the page and its dot. Two cards shown
   * together must therefore differ in their titles, and up to eight cards from neighbouring builds
   * can meet in one carousel. "View once, right in the editor" and "View once, for everyone" are
   * fine side by side; two cards both called "A new look" would not be. The tests also print the
   * title when a body has the wrong length, which tells at once which card to change.
   */
  title: string;
  /**
   * The tests hold this to between 87 and 193 characters, counted as JavaScript string length, so
   * an emoji can count as two or more. A longer text would still be readable, because the panel
   * scrolls, but on a small phone it would push the link out of sight. The text is shown as it
   * stands in a plain text element: markup or a link address in it would appear as ordinary
   * characters.
   */
  body: string;
  /** Leads straight to what the card tells of. */
  tryIt?: { href: string; label?: string };
}

/**
 * The news of one build. `whatsNew.open` spreads a release into the store's content and adds
 * `auto: false`, so the field names here have to stay those of `WhatsNewContent`. That way the
 * user sees all cards of the latest release, while the way after an update goes through
 * `cardsAfter` and its limit of eight. Build 16 has exactly eight cards, so today both ways can
 * show any single release in full.
 */
export interface WhatsNewRelease {
  /**
   * Compared with the installed build and with the mark that the phone keeps. With a mark of 29
   * and an app of build 31, releases 30 and 31 qualify and 32 waits. `cardsAfter` sorts what it
   * picked, but `latestWhatsNew` takes the first match as it stands, so the list itself has to run
   * from high to low. The tests also expect the numbers to go down one at a time, so a build can't
   * be left out.
   */
  build: number;
  /**
   * The order here is the order on the screen, with the first card greeting the user. After
   * several missed builds the joined list is cut after eight, newest builds first: from a mark of
   * 20 to build 32 there are 27 cards, and those of builds 32 to 28 fill all eight places. The
   * rest are passed over for good, because the mark then moves to the installed build. Within a
   * release, the card that matters most therefore belongs at the front.
   */
  cards: WhatsNewCard[];
}

/**
 * Shared by the cards of builds 30, 26 and 16, which all lead to the same settings page. The path
 * goes to the router's `push` unchanged, and `href` is a plain string, so the compiler doesn't
 * notice when a route is renamed or misspelt. When a page moves, the paths in the cards of older
 * builds have to move too, since those cards can still come up after a long gap between updates.
 */
const PRIVACY = '/(app)/settings/privacy';

/** Newest first. Cards may stand here before their build is out: nobody sees them until then. */
export const WHATS_NEW: readonly WhatsNewRelease[] = [
  {
    build: 32,
    cards: [
      {
        icon: 'globe',
        extras: ['link', 'share-social', 'checkmark-circle'],
        colors: ['#2563EB', '#0D9488'],
        title: 'Vantiro has its own address',
        body: "Links that you share now begin with Vantiro's own address. Older links keep working and still open in the app.",
      },
    ],
  },
  {
    build: 31,
    cards: [
      {
        icon: 'timer',
        extras: ['flash', 'chatbubble', 'eye-off'],
        colors: ['#4F46E5', '#0891B2'],
        title: 'Disappearing in seconds',
        body: "Messages can now vanish after seconds as well as hours or days. Open a chat's menu and choose how long they stay.",
      },
      {
        icon: 'eye',
        extras: ['image', 'brush', 'lock-closed'],
        colors: ['#DB2777', '#7C3AED'],
        title: 'View once, right in the editor',
        body: 'Mark a photo as view once while you edit it. Each person can open it a single time, and then it is gone.',
      },
    ],
  },
  {
    build: 30,
    cards: [
      {
        icon: 'hand-left',
        extras: ['shield-checkmark', 'eye-off', 'person'],
        colors: ['#DC2626', '#9D174D'],
        title: 'Your blocks stay private',
        body: 'Nobody can look up whom you have blocked, not even through a group you share. Your list is under Privacy.',
        tryIt: { href: PRIVACY, label: 'Privacy settings' },
      },
      {
        icon: 'chatbubbles',
        extras: ['flash', 'person-circle', 'cloud-offline'],
        colors: ['#0891B2', '#2563EB'],
        title: 'Chats open with their name',
        body: 'The name and picture of a chat are there the moment you open it, even while you are offline.',
      },
    ],
  },
  {
    build: 29,
    cards: [
      {
        icon: 'color-palette',
        extras: ['water', 'moon', 'sunny'],
        colors: ['#1D4ED8', '#3B82F6'],
        title: 'Vantiro blue',
        body: 'The app now wears its own blue, in light and in dark. If you like another colour better, choose your accent under Appearance.',
        tryIt: { href: '/(app)/settings/appearance', label: 'Choose a colour' },
      },
    ],
  },
  {
    build: 28,
    cards: [
      {
        icon: 'sparkles',
        extras: ['chatbubbles', 'people', 'heart'],
        colors: ['#2563EB', '#0891B2'],
        title: 'Zelko Drel is now Vantiro',
        body: 'Same app, same chats, new name. There is nothing to do: your account, your groups and your settings came along.',
      },
      {
        icon: 'brush',
        extras: ['color-palette', 'shapes', 'contrast'],
        colors: ['#0D9488', '#0284C7'],
        title: 'A new look',
        body: 'New colours, a new logo and calmer screens. Lists are easier to read, and everything is still where you know it.',
      },
    ],
  },
  {
    build: 27,
    cards: [
      {
        icon: 'images',
        extras: ['shield-checkmark', 'cloud-download', 'link'],
        colors: ['#0284C7', '#4F46E5'],
        title: 'Pictures come from Vantiro',
        body: 'When you add a picture from a link, our server fetches it for you. The page it comes from no longer sees your device.',
      },
      {
        icon: 'leaf',
        extras: ['heart', 'moon', 'water'],
        colors: ['#10B981', '#0D9488'],
        title: 'Wellness asks first',
        body: 'Mood, sleep and health notes are personal. Wellness keeps none before you agree, and you can change your mind at any time.',
        tryIt: { href: '/(app)/wellness', label: 'Open Wellness' },
      },
      {
        icon: 'call',
        extras: ['lock-closed', 'people', 'videocam'],
        colors: ['#16A34A', '#0F766E'],
        title: 'Calls just for the two of you',
        body: 'Only the two people in a call can join it. Nobody else gets in, even if they know where it takes place.',
      },
    ],
  },
  {
    build: 26,
    cards: [
      {
        icon: 'shield-checkmark',
        extras: ['server', 'eye-off', 'person'],
        colors: ['#1D4ED8', '#0891B2'],
        title: 'Your privacy, held by our servers',
        body: 'Who may see your photo, bio or last seen is now checked by our servers each time, not only by the app.',
        tryIt: { href: PRIVACY, label: 'Choose who sees what' },
      },
      {
        icon: 'git-network',
        extras: ['call', 'eye-off', 'globe'],
        colors: ['#475569', '#1D4ED8'],
        title: 'Calls that hide your IP address',
        body: 'Calls can run through our relay, so that the other side never sees your network address. You choose who may connect directly.',
        tryIt: { href: '/(app)/settings/calls', label: 'Peer-to-peer calls' },
      },
      {
        icon: 'trash',
        extras: ['document', 'image', 'checkmark-circle'],
        colors: ['#E11D48', '#EA580C'],
        title: 'Deleted means deleted',
        body: 'What you delete for everyone is removed from our servers as well, together with its photos and files.',
      },
    ],
  },
  {
    build: 25,
    cards: [
      {
        icon: 'document-text',
        extras: ['shield-checkmark', 'people', 'scale'],
        colors: ['#2563EB', '#4F46E5'],
        title: 'Clear rules for everyone',
        body: 'Five documents in plain words tell what is allowed, what we store, and what happens when somebody breaks the rules.',
        tryIt: { href: '/(app)/settings/legal', label: 'Read them' },
      },
      {
        icon: 'flag',
        extras: ['chatbubble', 'hand-left', 'eye'],
        colors: ['#EA580C', '#DC2626'],
        title: 'Report what breaks the rules',
        body: 'Report a message, a profile or a group from its menu. We look at it, and the person never learns who told us.',
      },
      {
        icon: 'camera-reverse',
        extras: ['videocam', 'sync', 'person'],
        colors: ['#7C3AED', '#2563EB'],
        title: 'Flip your camera',
        body: 'Switch between the front and the back camera during a video call, without hanging up and calling again.',
      },
      {
        icon: 'key',
        extras: ['people', 'ribbon', 'shield'],
        colors: ['#CA8A04', '#EA580C'],
        title: 'Owners choose the admins',
        body: "Only a group's owner decides who becomes an admin. Open the member list of your group to choose.",
      },
    ],
  },
  {
    build: 24,
    cards: [
      {
        icon: 'radio',
        extras: ['play', 'contract', 'chatbubbles'],
        colors: ['#DC2626', '#DB2777'],
        title: 'Lives keep playing',
        body: 'Minimise a live stream and it plays on in a small window while you answer your chats. Tap it to come back.',
      },
      {
        icon: 'speedometer',
        extras: ['shield-checkmark', 'flash', 'build'],
        colors: ['#0891B2', '#16A34A'],
        title: 'Smoother and safer',
        body: 'Long chats scroll more smoothly, pictures show sooner, and your sign-in is better protected.',
      },
    ],
  },
  {
    build: 23,
    cards: [
      {
        icon: 'cellular',
        extras: ['paper-plane', 'time', 'cloud-offline'],
        colors: ['#0284C7', '#0D9488'],
        title: 'Steady on a weak signal',
        body: 'Messages wait on your phone until there is a connection, and then go out by themselves, in the order you wrote them.',
      },
      {
        icon: 'eye',
        extras: ['people', 'image', 'flame'],
        colors: ['#9D174D', '#4F46E5'],
        title: 'View once, for everyone',
        body: 'In a group, each member can now open a view-once photo a single time, not only the first person who taps it.',
      },
      {
        icon: 'shield-half',
        extras: ['search', 'people', 'person-circle'],
        colors: ['#1D4ED8', '#0D9488'],
        title: 'Your privacy, everywhere',
        body: 'Your choices about photo, bio and last seen now hold in every list, search and group, not only on your profile.',
      },
      {
        icon: 'glasses',
        extras: ['checkmark-done', 'eye-off', 'chatbubble'],
        colors: ['#475569', '#0F766E'],
        title: 'Read in private',
        body: 'Switch off read receipts under Privacy, and nobody learns when you have read their messages.',
      },
    ],
  },
  {
    build: 22,
    cards: [
      {
        icon: 'ribbon',
        extras: ['people', 'key', 'lock-closed'],
        colors: ['#CA8A04', '#9D174D'],
        title: 'The owner keeps control',
        body: 'Nobody can remove the owner of a group or take the group over. Admins look after the members.',
      },
    ],
  },
  {
    build: 21,
    cards: [
      {
        icon: 'bookmark',
        extras: ['create', 'play', 'time'],
        colors: ['#4F46E5', '#0891B2'],
        title: 'Pick up where you left off',
        body: 'Unfinished messages are kept as drafts, and a video goes on where you stopped watching.',
      },
      {
        icon: 'list',
        extras: ['people', 'time', 'shield'],
        colors: ['#0F766E', '#16A34A'],
        title: 'Recent actions in groups',
        body: "Admins can look up who added, removed or promoted somebody, and when. You find it in the group's info.",
      },
    ],
  },
  {
    build: 20,
    cards: [
      {
        icon: 'desktop',
        extras: ['videocam', 'people', 'share'],
        colors: ['#2563EB', '#7C3AED'],
        title: 'Share your screen',
        body: 'Show the others what you see while you talk. Tap the screen button in a call, and tap it again to stop.',
      },
    ],
  },
  {
    build: 19,
    cards: [
      {
        icon: 'infinite',
        extras: ['text', 'sparkles', 'battery-half'],
        colors: ['#C026D3', '#4F46E5'],
        title: 'Styles that never stop',
        body: 'Animated texts keep moving for as long as you look at them, and rest when you scroll on, to spare your battery.',
      },
    ],
  },
  {
    build: 18,
    cards: [
      {
        icon: 'text',
        extras: ['sparkles', 'flame', 'water'],
        colors: ['#DB2777', '#EA580C'],
        title: 'Text that comes alive',
        body: 'Give a message a style that moves. Choose one while you write, and see how it looks before you send it.',
      },
      {
        icon: 'options',
        extras: ['text', 'contrast', 'resize'],
        colors: ['#7C3AED', '#DB2777'],
        title: 'Boldness and density',
        body: 'Decide how heavy a styled text is and how strongly it moves. Both settings are beside the styles.',
      },
    ],
  },
  {
    build: 17,
    cards: [
      {
        icon: 'sparkles',
        extras: ['color-palette', 'moon', 'shapes'],
        colors: ['#0891B2', '#7C3AED'],
        title: 'A fresh new look',
        body: 'New icons, softer corners and better contrast, in light and in dark. Choose your own colours under Appearance.',
      },
      {
        icon: 'happy',
        extras: ['text', 'heart', 'star'],
        colors: ['#F59E0B', '#DB2777'],
        title: 'Live text and emoji styles',
        body: 'Choose how emoji look in your chats, and give your own words a look that others notice.',
      },
      {
        icon: 'images',
        extras: ['videocam', 'play', 'albums'],
        colors: ['#16A34A', '#0284C7'],
        title: 'More photos, smoother videos',
        body: 'Send up to ten photos or videos at once; they arrive in order. Videos start sooner and play without jumps.',
      },
    ],
  },
  {
    build: 16,
    cards: [
      {
        icon: 'trash-bin',
        extras: ['person', 'people', 'chatbubble'],
        colors: ['#E11D48', '#7C3AED'],
        title: 'Delete for me or for everyone',
        body: "Long-press a message and choose whether it goes from your phone only or from everybody's chat.",
      },
      {
        icon: 'shield',
        extras: ['people', 'lock-closed', 'download'],
        colors: ['#0F766E', '#1D4ED8'],
        title: 'Protect your group',
        body: "Keep members from saving and forwarding what is shared. You find the switch in the group's settings.",
      },
      {
        icon: 'apps',
        extras: ['chatbubbles', 'call', 'compass'],
        colors: ['#2563EB', '#0D9488'],
        title: 'A new bottom bar',
        body: 'Chats, calls and settings are one tap away. The button in the middle opens Explore, with live streams, rooms and apps.',
        tryIt: { href: '/(app)/explore', label: 'Open Explore' },
      },
      {
        icon: 'mic',
        extras: ['people', 'radio', 'headset'],
        colors: ['#16A34A', '#0891B2'],
        title: 'Group live chat',
        body: 'Start talking in a group without ringing anybody. Whoever has time drops in, and you can keep writing meanwhile.',
      },
      {
        icon: 'bulb',
        extras: ['search', 'calendar', 'language'],
        colors: ['#CA8A04', '#16A34A'],
        title: 'Smarter chats',
        body: 'Search within a chat, jump to an earlier day, and have a message translated when it is not in your language.',
      },
      {
        icon: 'camera',
        extras: ['crop', 'brush', 'film'],
        colors: ['#EA580C', '#DB2777'],
        title: 'Better photos and videos',
        body: 'Crop a picture, draw on it or add words before you send it, and choose how much quality it keeps.',
      },
      {
        icon: 'bar-chart',
        extras: ['checkbox', 'alarm', 'list'],
        colors: ['#4F46E5', '#E11D48'],
        title: 'Polls, lists and reminders',
        body: 'Ask the group, tick things off together, and let a message come back to you at the right time.',
        tryIt: { href: '/(app)/reminders', label: 'Open reminders' },
      },
      {
        icon: 'albums',
        extras: ['heart', 'eye', 'person-circle'],
        colors: ['#C026D3', '#0284C7'],
        title: 'Your Gallery',
        body: 'Stories stay in a gallery on your profile after their day is over. You decide who can look at them.',
        tryIt: { href: PRIVACY, label: 'Choose who sees it' },
      },
    ],
  },
];
