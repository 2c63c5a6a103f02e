/*
 * Lets admins set how people get into a group: the invite link with its expiry, the handle,
 * approval and visibility. Rows read their values from the store, and a change goes through
 * `change` or `patchFeature`, given the store and the fields to patch, so that the rows follow it.
 * Choices open an action sheet and the handle uses the shared text prompt, which is put into the
 * store and rendered by the screen. Some rows depend on others: QR code and expiry need a link,
 * and pending requests need approval to be on.
 */
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Row, Section } from '@/components/ui/Row';
import { formatCalendarDate } from '@/lib/time/time';
import { setInviteExpiration, setInviteSlug } from '@/queries/chat/convFeatures';
import { change, closePrompt, type GroupTools, openInviteLink, openPage, patchFeature } from './groupActions';
import { type GroupStore, useGroup, useGroupStore } from './groupStore';

/**
 * In milliseconds, as `Date` reckons.
 */
const HOUR = 3_600_000;

/**
 * A span from now on, or null for no end. 7 days are 168 hours, which makes 604,800,000
 * milliseconds.
 */
const EXPIRIES: [label: string, time: number | null][] = [
  ['Never expire', null],
  ['1 hour', HOUR],
  ['1 day', 24 * HOUR],
  ['7 days', 168 * HOUR],
  ['30 days', 720 * HOUR],
];

/**
 * Value, label and explanation. The menu shows the labels, while the row shows label and
 * explanation of the current one. The first entry also serves when the chat's value matches none.
 */
const VISIBILITIES = [
  ['public', 'Public', 'Anyone can find it and join'],
  ['private', 'Private', 'Only by invitation'],
  ['secret', 'Secret', 'Only by invitation'],
] as const;

/**
 * Offers the spans and saves the chosen one as a point in time.
 */
function chooseExpiry({ group, show }: GroupTools) {
  // Taken once, so all the choices in the menu count from the same moment, the one when it was
  // opened.
  const now = Date.now();
  show({
    title: 'Invite link expiration',
    message: 'Set when the current link should stop working.',
    actions: EXPIRIES.map(([label, time]) => {
      // Compared with null, which stands for "never" and must not be added to the time.
      const date = time === null ? null : new Date(now + time);
      const patch = { invite_token_expires_at: date?.toISOString() ?? null };
      return {
        label,
        icon: 'time-outline',
        // The same moment in two forms: an ISO string for the chat in the store, and a `Date` for
        // the query.
        onPress: () => change(group, patch, (id) => setInviteExpiration(id, date)),
      };
    }),
  });
}

/**
 * Fills the prompt of the store; `GroupDialogs` shows it as soon as it is there.
 */
function editHandle(group: GroupStore) {
  const { invite_slug: handle } = group.getState().chat;
  const save = async (slug: string | null) => {
    // The prompt closes only if `change` reports success. Otherwise it stays open with what was
    // typed, ready for another try.
    if (await change(group, { invite_slug: slug }, (id) => setInviteSlug(id, slug))) closePrompt(group);
  };
  group.setState({
    prompt: {
      title: 'Custom invite handle',
      message: 'A public handle for this group: letters, numbers and hyphens.',
      initialValue: handle ?? '',
      placeholder: 'e.g. book-club',
      maxLength: 32,
      // Lowercases first, as the pattern would otherwise drop capitals. What doesn't fit is
      // removed, not replaced: "Book Club!" becomes "bookclub". If nothing is left, as with "!!!",
      // null is saved, which takes the handle away.
      onSubmit: (text) => save(text.toLowerCase().replace(/[^a-z0-9-]/g, '') || null),
      clearLabel: handle ? 'Remove handle' : undefined,
      // Can be reached only where there is a handle, since without one `clearLabel` is undefined.
      // It takes the same path as saving an empty text.
      onClear: () => save(null),
    },
  });
}

/** The ways in: links, the handle, and who has to agree. */
export function InviteSettings() {
  const { show } = useActionSheet();
  const store = useGroupStore();
  const group = useGroup((state) => state);
  const { chat, inviteToken } = group;
  const expiry = chat.invite_token_expires_at;
  // Finds the whole entry, of which the row and the menu use different places. A value that isn't
  // in the list is shown as the first entry.
  const visibility = VISIBILITIES.find(([value]) => value === chat.group_visibility) ?? VISIBILITIES[0];
  const chooseVisibility = () =>
    show({
      title: `${chat.type === 'channel' ? 'Channel' : 'Group'} visibility`,
      actions: VISIBILITIES.map(([value, label]) => ({
        label,
        icon: value === visibility[0] ? 'checkmark-circle' : 'ellipse-outline',
        // Sends just this one field, as the switches below do with theirs, so other settings
        // aren't written along with it.
        onPress: () => patchFeature(store, { group_visibility: value }),
      })),
    });

  return (
    <>
      <Section title="Invite link">
        <Row
          icon="link"
          title="Invite link"
          value={inviteToken ? 'Active' : 'Off'}
          onPress={() => openInviteLink({ group: store, show })}
        />
        {inviteToken && (
          <Row
            icon="qr-code-outline"
            title="Show QR code"
            onPress={() => store.setState({ showsQr: true })}
          />
        )}
        {inviteToken && (
          <Row
            icon="time-outline"
            title="Invite link expires"
            value={expiry ? formatCalendarDate(new Date(expiry)) : 'Never'}
            onPress={() => chooseExpiry({ group: store, show })}
          />
        )}
        <Row
          icon="albums-outline"
          title="More invite links"
          onPress={() => openPage(store, 'invite-links')}
        />
        {chat.type === 'group' && (
          <Row
            icon="at"
            title="Custom invite handle"
            value={chat.invite_slug ?? undefined}
            onPress={() => editHandle(store)}
          />
        )}
      </Section>
      <Section title="Joining">
        <Row
          icon="checkmark-done-outline"
          title="Require approval to join"
          on={chat.join_requires_approval}
          onChange={(on) => patchFeature(store, { join_requires_approval: on })}
        />
        {chat.join_requires_approval && (
          <Row
            icon="hourglass-outline"
            title="Pending join requests"
            onPress={() => openPage(store, 'join-requests')}
          />
        )}
        {chat.type === 'group' && (
          <Row
            icon="person-remove-outline"
            title="Disable member invites"
            subtitle="Only admins add people"
            on={chat.disable_member_invites}
            onChange={(on) => patchFeature(store, { disable_member_invites: on })}
          />
        )}
        <Row
          icon="globe-outline"
          title="Visibility"
          subtitle={visibility[2]}
          value={visibility[1]}
          onPress={chooseVisibility}
        />
      </Section>
    </>
  );
}
