import type { Stack } from 'expo-router';
import type { ComponentProps } from 'react';
import { GradientHeader } from '@/components/ui/display/Hero';
import { space, theme } from '@/lib/look/theme';

type Options = Extract<ComponentProps<typeof Stack>['screenOptions'], { title?: string }>;
type Kind = { options: Options; edgeToEdge?: boolean; fillsWindow?: boolean };

/** A browser's header reckons with one button. With these a long title gives way to as many as there are. */
const titleGivesWay = {
  headerTitleContainerStyle: { flexShrink: 1, marginEnd: space.m },
  headerRightContainerStyle: { flexBasis: 'auto' },
};

/** What every screen behind sign-in has, unless its kind below says otherwise. */
export const sharedOptions: Options = {
  // Else the route's name shows until the screen has set its title.
  title: '',
  headerBackground: GradientHeader,
  headerTintColor: theme.white,
  headerTitleStyle: { color: theme.white, fontWeight: '700' },
  headerShadowVisible: false,
  ...titleGivesWay,
};

const page: Kind = { options: {} };
/** Reaches the bottom edge, or stands above the tab bar, which keeps clear of it. */
const tabRoot: Kind = { options: {}, edgeToEdge: true };
const modal: Kind = { options: { presentation: 'modal' } };
const tour: Kind = {
  options: { headerShown: false, animation: 'fade', gestureEnabled: false },
  edgeToEdge: true,
};
const viewer: Kind = {
  options: { presentation: 'fullScreenModal', headerShown: false, animation: 'fade' },
  edgeToEdge: true,
  fillsWindow: true,
};
/** The screen below stays laid out: a browser's list would lose its place without a height. */
const overlay: Kind = { ...viewer, options: { ...viewer.options, presentation: 'transparentModal' } };
/** Draws nothing: it hands its session to the call dock and leaves on the next frame. */
const handOff: Kind = {
  options: { presentation: 'transparentModal', headerShown: false, animation: 'none' },
};

/** The titles stand until a screen sets its own. */
const screens: [name: string, kind: Kind, title?: string][] = [
  ['index', tabRoot, 'Vantiro'],
  ['live', tabRoot, 'Live'],
  ['voice-rooms', tabRoot, 'Rooms'],
  ['video-rooms', tabRoot, 'Rooms'],
  ['communities', tabRoot],
  ['interests', { ...tabRoot, fillsWindow: true }],
  ['chat/[id]', tabRoot],
  ['onboarding-tour', { ...tour, fillsWindow: true }],
  ['privacy-setup', tour],
  ['group-info/[id]', page, 'Group info'],
  ['invite-links/[id]', page, 'Invite links'],
  ['join-requests/[id]', page, 'Join requests'],
  ['audit-log/[id]', page, 'Recent actions'],
  ['group-stats/[id]', page, 'Statistics'],
  ['community/[id]', page],
  ['community/proposal/[id]', page, 'Proposal'],
  ['orgs/index', page, 'Organisations'],
  ['orgs/[id]', page, 'Organisation'],
  ['user/[id]', page, 'Profile'],
  ['shared-media/[id]', page, 'Shared Media'],
  ['market/index', page, 'Market'],
  ['creator/index', page, 'Creator'],
  ['campaigns/index', page, 'Campaigns'],
  ['ads', page, 'My ads'],
  ['ad-create', page, 'Create ad'],
  ['boost', page, 'Boost profile'],
  ['coins', page, 'Coins'],
  ['wallet', page, 'Wallet'],
  ['music/index', page, 'Music'],
  ['music/[id]', page, 'Playlist'],
  ['trips/index', page, 'Trips'],
  ['trips/[id]', page, 'Trip'],
  ['wellness/index', page, 'Wellness'],
  ['wellness/breathe', page, 'Breathe'],
  ['wellness/history', page, 'Wellness history'],
  ['wellness/contacts', page, 'People I can call'],
  ['journal', page, 'Journal'],
  ['household', page, 'Household'],
  ['notebook', page, 'Notebook'],
  ['places/index', page, 'My places'],
  ['shopping', page, 'Shopping'],
  ['recipes', page, 'Recipes'],
  ['games/index', page, 'Games'],
  ['games/[gameId]', page, 'Game'],
  ['games/drel/[id]', page, 'Drel'],
  ['assistant/index', page, 'Vantiro AI'],
  ['assistant/[id]', page, 'Vantiro AI'],
  ['bots/index', page, 'Bots'],
  ['bots/[id]', page, 'Bot'],
  ['new-dm', modal, 'New Message'],
  ['new-group', modal, 'New Group'],
  ['new-channel', modal, 'New Channel'],
  ['channels', modal, 'Channels'],
  ['profile', modal, 'Profile'],
  ['forward', modal],
  ['add-members/[id]', modal],
  ['blocked-users', modal, 'Blocked users'],
  ['story-viewers/[storyId]', modal, 'Views'],
  ['discover', modal, 'Find Contacts'],
  ['activity', modal, 'Activity'],
  ['starred', modal, 'Starred'],
  ['folders', modal, 'Chat folders'],
  ['scheduled/[id]', modal, 'Scheduled'],
  ['sessions', modal, 'Active sessions'],
  ['join', modal, 'Join by link'],
  ['join/[token]', modal, 'Join by link'],
  ['saved-replies', modal, 'Saved replies'],
  ['two-factor', modal, 'Two-step verification'],
  ['drafts', modal, 'Drafts'],
  ['pinned-messages/[id]', modal, 'Pinned'],
  ['favourites', modal, 'Favourites'],
  ['storage', modal, 'Storage'],
  ['recovery-codes', modal, 'Recovery codes'],
  ['login-log', modal, 'Login activity'],
  ['browser', modal, 'Link'],
  ['search', modal, 'Search'],
  ['my-qr', modal, 'My QR Code'],
  ['scan-qr', modal, 'Scan QR Code'],
  // The settings group draws its own header.
  ['settings', { options: { presentation: 'modal', headerShown: false } }],
  ['calls', { options: { presentation: 'modal' }, edgeToEdge: true }, 'Calls'],
  ['media-viewer', overlay],
  ['stories/[userId]', viewer],
  ['avatar-viewer', viewer],
  ['story-create', { ...viewer, options: { ...viewer.options, animation: 'slide_from_bottom' } }],
  ['payment-return', { options: { headerShown: false, animation: 'fade' } }],
  ['call/[id]', handOff],
  ['voice-room/[id]', handOff],
  ['video-room/[id]', handOff],
  ['live/[id]', handOff],
];

/** Pictures, stories and the dark pages that follow sign-in take the whole of a wide window; everything else stays a readable column. */
export const fillsWindow = (segments: string[]) => {
  const name = segments.slice(1).join('/');
  return screens.some(([screen, kind]) => screen === name && kind.fillsWindow);
};

export const namedScreens = screens.map(([name, kind, title]) => ({
  name,
  edgeToEdge: kind.edgeToEdge === true,
  options: { ...kind.options, title: title ?? '' },
}));
