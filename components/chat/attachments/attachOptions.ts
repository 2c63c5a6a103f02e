/*
 * Builds the tiles of the attach sheet: a fixed list, filtered by the rules of the chat and by
 * hasContacts, in which each tile left gets its action as onPress.
 */
import { hasContacts } from '@/platform/contacts';
import type { AttachOption } from './AttachSheet';

/**
 * This order is the order in the sheet. The keys stay literal types, so a new entry here won't
 * compile until the callers give an action for it.
 */
const TILES = [
  { key: 'gallery', label: 'Gallery', icon: 'images', color: '#2563EB' },
  { key: 'camera', label: 'Camera', icon: 'camera', color: '#EC4899' },
  { key: 'file', label: 'File', icon: 'document', color: '#3B82F6' },
  { key: 'audio', label: 'Audio', icon: 'musical-notes', color: '#F59E0B' },
  { key: 'viewonce', label: 'View once', icon: 'flame', color: '#EF4444' },
  { key: 'contact', label: 'Contact', icon: 'person', color: '#14B8A6' },
  { key: 'location', label: 'Location', icon: 'location', color: '#10B981' },
  { key: 'poll', label: 'Poll', icon: 'bar-chart', color: '#6366F1' },
  { key: 'checklist', label: 'Checklist', icon: 'checkbox', color: '#0EA5E9' },
  { key: 'paid', label: 'Paid post', icon: 'lock-closed', color: '#D97706' },
] as const;

type Tile = (typeof TILES)[number]['key'];

/** What this chat and my settings let me share. */
export function attachOptions(
  rules: { isChannel: boolean; mayPost: boolean; polls: boolean; location: boolean },
  actions: Record<Tile, () => unknown>,
): AttachOption[] {
  const { isChannel, mayPost, polls, location } = rules;
  const hidden: Partial<Record<Tile, boolean>> = {
    contact: !hasContacts(),
    location: !location,
    poll: isChannel || !polls,
    checklist: isChannel,
    paid: !isChannel || !mayPost,
  };
  return TILES.filter(({ key }) => !hidden[key]).map((tile) => ({ ...tile, onPress: actions[tile.key] }));
}
