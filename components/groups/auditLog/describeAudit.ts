/*
 * Turns a logged action into a sentence made of plain pieces and names, with a detail and an icon.
 * `describeAudit` first settles who acted, on whom and where, then looks up the action in one
 * table and lets the function found there put the sentence together. Most entries of the tables
 * are made with `did` and `didTo`; those whose wording depends on the facts are written out.
 * `auditSentence` joins the same parts into plain text, so what is read aloud matches what is
 * seen.
 */
import type { IconName } from '@/lib/look/icons';
import type { AuditEntry } from '@/queries/groups/auditLog';
import { dateOf, numberOf, readable, settingSentence, textOf } from './settingSentence';

/** The name under which the system itself acts. */
export const SYSTEM_NAME = 'Vantiro';

interface AuditNamePart {
  /** `null` when there is no profile to open. */
  userId: string | null;
  name: string;
}

/**
 * Names stay objects so that the row can make them tappable; everything else is text with its own
 * spaces.
 */
type Part = string | AuditNamePart;

interface AuditDescription {
  parts: Part[];
  detail: string | null;
  icon: IconName;
}

/** What the sentences are made of. */
interface Facts {
  actor: AuditNamePart;
  target: AuditNamePart;
  /** Somebody acted on themselves. */
  self: boolean;
  kind: 'group' | 'channel';
  meta: AuditEntry['meta'];
}

/**
 * Pure: a telling works from the facts alone and never sees the entry, so fallbacks for missing
 * names belong in `describeAudit`.
 */
type Telling = (facts: Facts) => AuditDescription;

/**
 * Empty pieces are dropped, so a telling may pass '' for something that doesn't apply. The detail
 * may be of any type, because `meta` is loose data; `textOf` makes it text or null.
 */
const told = (icon: IconName, parts: Part[], detail?: unknown): AuditDescription => ({
  icon,
  parts: parts.filter(Boolean),
  detail: textOf(detail),
});
/**
 * Blank text still gets its quotes: a tag of a single space reads “”. Use `named` where the whole
 * mention should vanish instead.
 */
const quoted = (value: unknown) => `“${textOf(value) ?? ''}”`;
/**
 * Brings its own leading space, so a missing name leaves no gap at the end of the sentence.
 */
const named = (value: unknown) => (textOf(value) ? ` ${quoted(value)}` : '');

/** "Anna pinned a message". */
const did =
  (icon: IconName, deed: string, detailKey = ''): Telling =>
  ({ actor, meta }) =>
    told(icon, [actor, ` ${deed}`], meta[detailKey]);

/** "Anna made Ben an admin". */
const didTo =
  (icon: IconName, verb: string, rest = '', detailKey = ''): Telling =>
  ({ actor, target, meta }) =>
    told(icon, [actor, ` ${verb} `, target, rest], meta[detailKey]);

const PEOPLE: Record<string, Telling> = {
  conv_created: ({ actor, kind, meta }) =>
    told('sparkles-outline', [actor, ` created the ${kind}${named(meta.name)}`]),
  member_joined: ({ actor, kind, meta }) =>
    meta.via === 'invite_link'
      ? told('link-outline', [actor, ` joined the ${kind} via invite link${named(meta.link_name)}`])
      : told('enter-outline', [actor, ` joined the ${kind}`]),
  // Without an actor's id the sentence turns passive, even when the actor is known to be gone:
  // "Ben was added to the channel".
  member_added: ({ actor, target, kind }) =>
    told(
      'person-add-outline',
      actor.userId ? [actor, ' added ', target] : [target, ` was added to the ${kind}`],
    ),
  request_approved: ({ actor, target, meta }) => {
    const link = textOf(meta.link_name) ? ` (link ${quoted(meta.link_name)})` : '';
    return told('checkmark-circle-outline', [actor, ' approved ', target, `’s request to join${link}`]);
  },
  request_rejected: didTo('close-circle-outline', 'declined', '’s request to join'),
  // The one who left may be logged as the target or as the actor. The target counts if it has an
  // id or is marked as gone; otherwise it is the actor, as in "Anna left the channel".
  member_left: ({ actor, target, kind, meta }) => {
    if (meta.reason !== 'account_deleted')
      return told('exit-outline', [target.userId || meta.target_gone ? target : actor, ` left the ${kind}`]);
    // Read from `meta` and not from the target, whose own fallback would give "Deleted account
    // deleted their account". The id is null, as there is no profile left to open.
    const name = textOf(meta.target_name) ?? 'A member';
    return told('trash-outline', [{ userId: null, name }, ' deleted their account']);
  },
  // Unlike an addition, a removal by a deleted account still names its actor: "Deleted account
  // removed Ben". Only when nothing is known of the actor does it read "Ben was removed from the
  // channel".
  member_removed: ({ actor, target, kind, meta }) =>
    told(
      'person-remove-outline',
      actor.userId || meta.actor_gone
        ? [actor, ' removed ', target]
        : [target, ` was removed from the ${kind}`],
    ),
  member_banned: ({ actor, target, meta }) => {
    // A missing or unreadable date leaves the end out, and the sentence is just "Anna banned Ben".
    const end = dateOf(meta.expires_at);
    return told('ban-outline', [actor, ' banned ', target, end ? ` until ${end}` : ''], meta.reason);
  },
  member_unbanned: didTo('checkmark-done-outline', 'unbanned'),
  member_warned: didTo('warning-outline', 'warned', '', 'reason'),
  admin_promoted: didTo('shield-checkmark-outline', 'made', ' an admin'),
  // The same action covers both cases, and only `self` tells them apart; without it Anna would
  // remove admin rights from Anna.
  admin_demoted: ({ actor, target, self }) =>
    told(
      'shield-outline',
      self ? [actor, ' stepped down as admin'] : [actor, ' removed admin rights from ', target],
    ),
  ownership_transferred: didTo('key-outline', 'made', ' the owner'),
  member_tagged: ({ actor, target, self, meta }) =>
    told(
      'pricetag-outline',
      self
        ? [actor, ` set their tag to ${quoted(meta.tag)}`]
        : [actor, ' tagged ', target, ` as ${quoted(meta.tag)}`],
    ),
  member_untagged: ({ actor, target, self }) =>
    told('pricetag-outline', self ? [actor, ' removed their tag'] : [actor, ' removed ', target, '’s tag']),
};

const SETTINGS: Record<string, Telling> = {
  // The old name goes into the detail, and without one there is no detail at all rather than "Was"
  // with empty quotes.
  name_changed: ({ actor, kind, meta }) =>
    told(
      'create-outline',
      [actor, ` changed the ${kind} name to ${quoted(meta.new)}`],
      textOf(meta.old) && `Was ${quoted(meta.old)}`,
    ),
  photo_changed: ({ actor, kind }) => told('image-outline', [actor, ` changed the ${kind} photo`]),
  photo_removed: ({ actor, kind }) => told('image-outline', [actor, ` removed the ${kind} photo`]),
  description_changed: did('document-text-outline', 'changed the description', 'new'),
  description_removed: did('document-text-outline', 'removed the description'),
  protect_content: ({ actor, meta }) =>
    told('lock-closed-outline', [
      actor,
      meta.on ? ' turned on Protect content' : ' turned off Protect content',
    ]),
  look_changed: ({ actor, kind }) => told('color-palette-outline', [actor, ` changed the ${kind}’s look`]),
  // The name of the setting and its new value are worded by `settingSentence`. A missing setting
  // becomes empty text, as `String(undefined)` would put the word "undefined" into the sentence.
  setting_changed: ({ actor, kind, meta }) => {
    const setting = String(meta.setting ?? '');
    // These two hold free text, so their new value is shown as the detail. For other settings
    // `false` is passed.
    const isText = setting === 'welcome_message' || setting === 'rules';
    return told(
      'settings-outline',
      [actor, ` ${settingSentence(setting, meta.new, kind)}`],
      isText && meta.new,
    );
  },
  // The main link is told without a name; only the additional ones have theirs quoted, if they
  // have one.
  invite_link_created: ({ actor, meta }) =>
    told('link-outline', [
      actor,
      meta.main ? ' created the invite link' : ` created an invite link${named(meta.name)}`,
    ]),
  invite_link_reset: did('refresh-outline', 'reset the invite link'),
  invite_link_revoked: ({ actor, meta }) =>
    told('unlink-outline', [
      actor,
      meta.main ? ' turned off the invite link' : ` revoked the invite link${named(meta.name)}`,
    ]),
  invite_link_edited: ({ actor, meta }) =>
    told('link-outline', [actor, ` edited the invite link${named(meta.name)}`]),
  invite_link_deleted: ({ actor, meta }) =>
    told('unlink-outline', [actor, ` deleted the invite link${named(meta.name)}`]),
};

const MESSAGES: Record<string, Telling> = {
  messages_deleted: ({ actor, target, meta }) => {
    // The count may come as text: '12' gives "12 messages". With 0 or 1 it reads "a message", so
    // no number is shown that wouldn't fit the noun.
    const count = numberOf(meta.count);
    const what = count > 1 ? `${count} messages` : 'a message';
    return told('trash-outline', [actor, ` deleted ${what} from `, target], meta.preview);
  },
  message_pinned: did('pin-outline', 'pinned a message', 'preview'),
  message_unpinned: did('pin-outline', 'unpinned a message', 'preview'),
  live_started: did('radio-outline', 'started a live chat'),
  live_ended: ({ actor }) =>
    told('radio-outline', actor.userId ? [actor, ' ended the live chat'] : ['The live chat ended']),
  // Both switches share one detail: muted arrivals with speaking kept to admins read "New people
  // join muted, only admins speak".
  live_settings: ({ actor, meta }) => {
    const arrival = meta.join_muted ? 'New people join muted' : 'New people can speak';
    const detail = meta.admins_only_speak ? `${arrival}, only admins speak` : arrival;
    return told('options-outline', [actor, ' changed the live chat settings'], detail);
  },
  live_muted: didTo('mic-off-outline', 'muted', ' in the live chat'),
  live_unmuted: didTo('mic-outline', 'unmuted', ' in the live chat'),
  live_removed: didTo('person-remove-outline', 'removed', ' from the live chat'),
  live_allowed: didTo('mic-outline', 'let', ' speak in the live chat'),
};

/**
 * The three tables are apart only for reading. An action must be in just one of them, since a
 * later table would silently replace the telling of an earlier one.
 */
const TELLINGS = { ...PEOPLE, ...SETTINGS, ...MESSAGES };

/** An entry as a sentence whose names can be tapped, with a line of detail and a sign. */
export function describeAudit(entry: AuditEntry): AuditDescription {
  const { actor_id, target_id, meta } = entry;
  const gone = (name: unknown) => textOf(name) ?? 'Deleted account';
  // An actor without an id is either a deleted account, under the name kept in `meta` if there is
  // one, or the system itself.
  const unknownActor = meta.actor_gone ? gone(meta.actor_name) : SYSTEM_NAME;
  // An action that no table knows is told by its own name, so 'pin_id_changed' reads "Anna pin ID
  // changed" instead of breaking the log.
  const tell = TELLINGS[entry.action] ?? did('ellipse-outline', readable(entry.action));
  // `self` asks for an actor id first, because two nulls are equal and would make the system act
  // on itself. Any conversation type but 'channel' is worded as a group.
  return tell({
    actor: { userId: actor_id, name: actor_id ? (entry.actor_name ?? 'A member') : unknownActor },
    target: {
      userId: target_id,
      name: target_id ? (entry.target_name ?? 'A member') : gone(meta.target_name),
    },
    self: !!actor_id && actor_id === target_id,
    kind: entry.conv_type === 'channel' ? 'channel' : 'group',
    meta,
  });
}

/**
 * Also the label that a screen reader gets for a row, so the parts must read well when simply
 * joined.
 */
export const auditSentence = (entry: AuditEntry): string =>
  describeAudit(entry)
    .parts.map((part) => (typeof part === 'string' ? part : part.name))
    .join('');
