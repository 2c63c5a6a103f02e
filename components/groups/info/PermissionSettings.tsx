/*
 * Draws the switches and choices for posting, adding people, pinning and content protection. Every
 * row shows a field of the chat in the group store, and every handler writes that field through
 * change or patchFeature, so a refused write moves the switch back by itself. patchFeature covers
 * the fields that share one backend call; the others pass their own call to change. Only turning
 * on content protection asks for confirmation first.
 */
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Row, Section } from '@/components/ui/Row';
import { confirmAction } from '@/lib/feedback/dialogs';
import { setAdminsOnlyPost, setGroupPermission } from '@/queries/chat/convFeatures';
import { change, patchFeature } from './groupActions';
import { useGroup, useGroupStore } from './groupStore';

/**
 * The seconds are stored as they stand here, and 0 means that slow mode is off.
 */
const PAUSES: [label: string, seconds: number][] = [
  ['Off', 0],
  ['10 seconds', 10],
  ['30 seconds', 30],
  ['1 minute', 60],
  ['5 minutes', 300],
  ['15 minutes', 900],
  ['1 hour', 3600],
];

/** "Off", "30s", "5m". */
export function slowModeLabel(seconds: number): string {
  if (!seconds) return 'Off';
  // Whole minutes, rounded: 30 gives "30s", 300 gives "5m", 90 gives "2m" and 3600 gives "60m".
  return seconds < 60 ? `${seconds}s` : `${Math.round(seconds / 60)}m`;
}

/** Who may write, add people and pin. */
export function PermissionSettings() {
  const { show } = useActionSheet();
  const store = useGroupStore();
  const chat = useGroup((group) => group.chat);
  const isGroup = chat.type === 'group';
  // A stored pause that isn't in PAUSES leaves every entry unmarked; the row still shows it
  // through slowModeLabel.
  const chooseSlowMode = () =>
    show({
      title: 'Slow mode',
      message: 'Limit how often each member can post.',
      actions: PAUSES.map(([label, seconds]) => ({
        label,
        icon: seconds === chat.slow_mode_seconds ? 'checkmark-circle' : 'ellipse-outline',
        onPress: () => patchFeature(store, { slow_mode_seconds: seconds }),
      })),
    });
  return (
    <>
      <Section title="Posting">
        {isGroup && (
          <Row
            icon="megaphone-outline"
            title="Only admins can post"
            on={chat.admins_only_post}
            onChange={(on) => change(store, { admins_only_post: on }, (id) => setAdminsOnlyPost(id, on))}
          />
        )}
        <Row
          icon="volume-high-outline"
          title="Announce-only mode"
          subtitle="Members can't send messages; admins can"
          on={chat.announce_only}
          onChange={(on) => patchFeature(store, { announce_only: on })}
        />
        <Row
          icon="speedometer-outline"
          title="Slow mode"
          value={slowModeLabel(chat.slow_mode_seconds)}
          onPress={chooseSlowMode}
        />
      </Section>
      {isGroup && (
        <Section title="What members can do">
          <Row
            icon="person-add-outline"
            title="Who can add members"
            value={chat.can_add_members === 'all' ? 'All' : 'Admins'}
            onPress={() => {
              // The row has two states and flips between them without a sheet. Any stored value
              // other than 'all' counts as admins only, so the next press opens it to all.
              const value = chat.can_add_members === 'all' ? 'admins' : 'all';
              return change(store, { can_add_members: value }, (id) =>
                setGroupPermission(id, 'can_add_members', value),
              );
            }}
          />
          <Row
            icon="pin-outline"
            title="Members can pin"
            on={chat.allow_member_to_pin}
            onChange={(on) => patchFeature(store, { allow_member_to_pin: on })}
          />
        </Section>
      )}
    </>
  );
}

/** Keeps what is written here from leaving the group. */
export function ModerationSettings() {
  const store = useGroupStore();
  // The switch is driven by the store, not by the tap: if the question is declined nothing is
  // written and the value stays off.
  const isProtected = useGroup((group) => group.chat.restrict_saving);
  const protect = async (on: boolean) => {
    // Lifting the protection takes nothing away from members, so it is written without a question.
    if (!on) return patchFeature(store, { restrict_saving: false });
    const isSure = await confirmAction({
      title: 'Protect content?',
      message:
        "Members won't be able to save photos, videos or voice notes, forward, share or copy messages, open files, or take screenshots on Android. Admins still can.",
      action: 'Turn on',
    });
    // The switch turns on from here, by the optimistic patch, and goes back if the backend
    // refuses.
    if (isSure) patchFeature(store, { restrict_saving: true });
  };
  return (
    <Section title="Content">
      <Row
        icon="lock-closed-outline"
        title="Protect content"
        subtitle="No saving, forwarding or screenshots for members"
        accessibilityLabel="Protect content"
        on={isProtected}
        onChange={protect}
      />
    </Section>
  );
}
