/*
 * Renders the sheets of a group from one field of the store, `category`, of which at most one
 * value is set at a time. Members have a sheet of their own, the kinds of settings share a second
 * one whose content is exchanged, and the search stands beside them with its own flag. Closing
 * sets `category` to null.
 */
import { type ComponentType, useRef } from 'react';
import { CategorySheet } from './CategorySheet';
import { ChatSearchSheet } from './ChatSearchSheet';
import { CATEGORIES, titleOf } from './GroupTiles';
import { groupRights } from './groupRights';
import { type GroupCategory, useGroup, useGroupStore } from './groupStore';
import { InviteSettings } from './InviteSettings';
import { LookSettings } from './LookSettings';
import { MembersSheet } from './MembersSheet';
import { MessageSettings } from './MessageSettings';
import { ModerationSettings, PermissionSettings } from './PermissionSettings';

/**
 * Typed by all categories but the members, so a new category without its settings is a type error.
 */
const SETTINGS: Record<Exclude<GroupCategory, 'members'>, ComponentType> = {
  invites: InviteSettings,
  permissions: PermissionSettings,
  moderation: ModerationSettings,
  messages: MessageSettings,
  look: LookSettings,
};

/** The members, and one sheet for each kind of settings. */
export function GroupSheets({ focused }: { focused: boolean }) {
  const store = useGroupStore();
  const group = useGroup((state) => state);
  const { isAdmin } = groupRights(group);
  const open = group.category;
  // Checked again here and not only at the tiles: if the admin rights go while settings are open,
  // this turns null and the sheet closes.
  const settings = open && open !== 'members' && isAdmin ? open : null;
  // What the sheet shows while it slides away.
  const last = useRef<keyof typeof SETTINGS>('invites');
  // Written only when something is open. After closing "look", `settings` is null but
  // `last.current` is still "look", so title and content don't change during the slide.
  if (settings) last.current = settings;
  const Content = SETTINGS[last.current];
  const shared = { onClose: () => store.setState({ category: null }), backActive: focused };
  return (
    <>
      <CategorySheet
        {...shared}
        {...CATEGORIES.members}
        title={titleOf('members', group.chat)}
        visible={open === 'members'}
        scroll={false}
      >
        <MembersSheet />
      </CategorySheet>
      <CategorySheet {...shared} {...CATEGORIES[last.current]} visible={!!settings}>
        <Content />
      </CategorySheet>
      <ChatSearchSheet focused={focused} />
    </>
  );
}
