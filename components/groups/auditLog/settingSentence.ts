/** A value of an entry as text, if it is one that says anything. */
export const textOf = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() ? value : null;

/**
 * Strings go through parseFloat, which reads a leading number, so "60" gives 60. Text without a
 * number gives NaN, and the final || turns that into 0, as it does for null, booleans and objects.
 * Callers can therefore test for > 0 without handling NaN.
 */
export const numberOf = (value: unknown): number =>
  (typeof value === 'string' ? Number.parseFloat(value) : typeof value === 'number' ? value : 0) || 0;

/**
 * Gives null when there is no date to show: for blank text, for text that does not parse, and for
 * a number, since textOf lets only strings through. Callers pick their own wording for null.
 */
export function dateOf(value: unknown, withYear = false): string | null {
  // NaN makes an invalid date, which the next check catches. Passing null on would not do, because
  // new Date(null) is the start of 1970.
  const date = new Date(textOf(value) ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return null;
  // An undefined locale means the device's own, and an undefined year leaves the year out of the
  // text.
  return date.toLocaleDateString(undefined, {
    day: 'numeric',
    month: 'short',
    year: withYear ? 'numeric' : undefined,
  });
}

/** For a name that this version of the app has no sentence for. */
export const readable = (name: string): string => name.replaceAll('_', ' ').replace(/\bid\b/g, 'ID');

/**
 * Sizes are in seconds and must stay in order from largest to smallest, because durationText takes
 * the first that fits.
 */
const UNITS = [
  ['week', 604_800],
  ['day', 86_400],
  ['hour', 3600],
  ['minute', 60],
  ['second', 1],
] as const;

/** In the largest unit that it is a whole number of: "2 minutes", "90 seconds". */
export function durationText(seconds: number): string {
  // 5400 is too small for a day and leaves 1800 over as hours, but divides evenly by 60, so it
  // becomes "90 minutes". 86400 stops at the day and becomes "1 day".
  const unit = UNITS.find(([, size]) => seconds >= size && seconds % size === 0);
  // Zero, negative numbers and fractions such as 1.5 fit no unit, not even the second.
  if (!unit) return `${seconds} seconds`;
  const count = seconds / unit[1];
  return `${count} ${unit[0]}${count === 1 ? '' : 's'}`;
}

const days = (count: number) => `${count} ${count === 1 ? 'day' : 'days'}`;

/**
 * Gives the two sentences for a setting that is either on or off. Undefined means that the setting
 * is not such a switch, and settingSentence then goes on to its own cases.
 */
function switchSentences(setting: string, kind: string): [on: string, off: string] | undefined {
  const turned = (what: string): [string, string] => [`turned on ${what}`, `turned off ${what}`];
  const verified = (what: string): [string, string] => [
    `required a verified ${what} to join`,
    `stopped requiring a verified ${what} to join`,
  ];
  // The first sentence of each pair belongs to a truthy value. Mind names that forbid something:
  // disable_member_invites being on means that members were stopped from inviting.
  const sentences: Record<string, [string, string]> = {
    admins_only_post: ['allowed only admins to send messages', 'allowed everyone to send messages'],
    announce_only: turned('Announce-only mode'),
    join_requires_approval: turned('approval for new members'),
    is_public: [`made the ${kind} public`, `made the ${kind} private`],
    disable_member_invites: ['stopped members from inviting people', 'let members invite people'],
    subscribers_visible: ['showed the subscriber count', 'hid the subscriber count'],
    member_tags_self: ['let members set their own tag', 'stopped members setting their own tag'],
    show_join_messages: turned('"joined" messages'),
    show_leave_messages: turned('"left" messages'),
    require_email_verified: verified('email'),
    require_phone_verified: verified('phone'),
    captcha_on_join: turned('CAPTCHA on join'),
    mod_required_for_first_post: turned('approval of first posts'),
    allow_member_to_pin: ['let members pin messages', 'stopped members pinning messages'],
    allow_member_to_set_topic: ['let members set the topic', 'stopped members setting the topic'],
    bot_messages_allowed: ['allowed bot messages', 'turned off bot messages'],
    auto_mute_repeated_offenders: turned('auto-mute for repeat offenders'),
    wiki_enabled: turned('the wiki'),
  };
  return sentences[setting];
}

/**
 * Different stored words share one wording. A word that is not listed here is shown as it is.
 */
const AUDIENCES: Record<string, string> = {
  everyone: 'everyone',
  all: 'everyone',
  admins_only: 'admins only',
  admins: 'admins only',
  hidden: 'nobody',
  none: 'nobody',
};

/** What somebody did when a setting of a group or channel got a new value. */
export function settingSentence(setting: string, value: unknown, kind: string): string {
  // Switches come first, so a setting listed there never reaches the cases below.
  const either = switchSentences(setting, kind);
  // Goes by truthiness, so null and 0 give the "off" sentence just as false does.
  if (either) return either[value ? 0 : 1];

  // Both readings are made up front and each case uses the one that suits it. Blank text counts as
  // null and an unreadable number as 0, which most cases word as a removal or as turning off.
  const text = textOf(value);
  const number = numberOf(value);
  const permitted = (verb: string) =>
    value === 'admins' ? `allowed only admins to ${verb}` : `let everyone ${verb}`;
  const audience = text ? (AUDIENCES[text] ?? text) : 'default';
  switch (setting) {
    case 'can_add_members':
      return permitted('add members');
    case 'can_edit_info':
      return permitted(`edit the ${kind} info`);
    case 'can_pin_messages':
      return permitted('pin messages');
    case 'slow_mode_seconds':
      return number > 0 ? `set slow mode to ${durationText(number)}` : 'turned off slow mode';
    case 'disappearing_after_seconds':
      // From an hour up the time is given plainly: 86400 gives "after 1 day". Shorter times are
      // worded as counting from reading: 30 gives "30 seconds after they're read".
      if (number >= 3600) return `set messages to disappear after ${durationText(number)}`;
      if (number > 0) return `set messages to disappear ${durationText(number)} after they're read`;
      return 'turned off disappearing messages';
    case 'group_visibility':
      return `set the visibility to ${text ? text.charAt(0).toUpperCase() + text.slice(1) : 'default'}`;
    case 'max_members':
      return number > 0 ? `set the member limit to ${number.toLocaleString()}` : 'removed the member limit';
    case 'min_account_age_days':
      return number > 0
        ? `set the minimum account age to ${days(number)}`
        : 'removed the minimum account age';
    case 'invite_token_expires_at': {
      // Asks for the year, as an expiry may lie in another one. Without a date the link is said to
      // never expire.
      const date = dateOf(value, true);
      return date ? `set the invite link to expire on ${date}` : 'set the invite link to never expire';
    }
    case 'invite_slug':
      return text ? `set the invite handle to ${text}` : 'removed the invite handle';
    case 'welcome_message':
      return text ? 'changed the welcome message' : 'removed the welcome message';
    case 'rules':
      return text ? `changed the ${kind} rules` : `removed the ${kind} rules`;
    case 'preferred_language':
      return `set the preferred language to ${text?.toUpperCase() ?? 'auto-detect'}`;
    case 'auto_translate_to':
      return text ? `turned on auto-translate to ${text.toUpperCase()}` : 'turned off auto-translate';
    case 'member_list_visibility':
      return `set who sees the member list to ${audience}`;
    case 'file_visibility':
      return `set who sees shared files to ${audience}`;
    case 'archive_when_empty_days':
      return number > 0
        ? `set the ${kind} to archive after ${days(number)} with no one in it`
        : 'turned off auto-archive';
    case 'category':
      return text ? `set the category to “${text}”` : 'removed the category';
    default:
      // Compares with true and false strictly, so other values give "changed". For example,
      // owner_id with a text value reads "changed owner ID".
      return `${value === true ? 'turned on' : value === false ? 'turned off' : 'changed'} ${readable(setting)}`;
  }
}
