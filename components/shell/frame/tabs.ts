/*
 * Holds the fixed entries for the tabs and the Explore cards, and two tests that tell which of
 * these groups a path belongs to. The path lists are written out apart from the entries, so a new
 * tab or card needs its path added there as well.
 */
import type { IconName } from '@/lib/look/icons';

export type Tab = { label: string; path: string; icon: IconName; selectedIcon: IconName };
type ExploreCard = { label: string; blurb: string; path: string; icon: IconName; color: string };

const chats: Tab = { label: 'Chats', path: '/', icon: 'chatbubbles-outline', selectedIcon: 'chatbubbles' };
const calls: Tab = { label: 'Calls', path: '/calls', icon: 'call-outline', selectedIcon: 'call' };
const drels: Tab = {
  label: 'Drels',
  path: '/communities',
  icon: 'people-circle-outline',
  selectedIcon: 'people-circle',
};
const settings: Tab = {
  label: 'Settings',
  path: '/settings',
  icon: 'settings-outline',
  selectedIcon: 'settings',
};

/** The tabs on both sides of the Explore button. */
export const leftTabs = [chats, calls];
export const rightTabs = [drels, settings];

export const exploreCards: ExploreCard[] = [
  { label: 'Live streams', blurb: 'Watch or go live', path: '/live', icon: 'radio', color: '#E11D48' },
  {
    label: 'Rooms',
    blurb: 'Voice and video rooms',
    path: '/voice-rooms',
    icon: 'mic',
    color: '#1D4ED8',
  },
  {
    label: 'Discover',
    blurb: 'Trending, people and groups',
    path: '/explore',
    icon: 'compass',
    color: '#0891B2',
  },
  {
    label: 'Apps',
    blurb: 'Tasks, Docs, Market and more',
    path: '/apps',
    icon: 'apps',
    color: '#16A34A',
  },
];

/** Video rooms have no card of their own: the Rooms card leads to them. */
const explorePaths = ['/live', '/voice-rooms', '/video-rooms', '/explore', '/apps'];
/**
 * Takes in the Explore paths, so whatever passes isExplorePath passes isTabPath too; "/calls"
 * passes only the latter.
 */
const tabPaths = ['/', '/calls', '/communities', '/settings', ...explorePaths];

/**
 * Compares the whole path: "/live" matches, but "/live/42" or "/live?x=1" does not.
 */
export const isExplorePath = (path: string) => explorePaths.includes(path);
export const isTabPath = (path: string) => tabPaths.includes(path);
