/*
 * Draws the rows for the disappearing timer, the welcome message and the group rules. The timer is
 * picked from an action sheet and written at once; the two texts share one editor, which puts a
 * prompt into the group store and saves when it is submitted. Both ways end in the optimistic
 * write of groupActions, so the rows show the new value before the backend has answered.
 */
import { useActionSheet } from '@/components/ui/ActionSheet';
import { Row, Section } from '@/components/ui/Row';
import { DISAPPEARING_OPTIONS, disappearingLabel } from '@/lib/chat/disappearing';
import { setDisappearingTimer } from '@/queries/chat/convFeatures';
import { change, closePrompt, patchFeature } from './groupActions';
import { type GroupStore, type Prompt, useGroup, useGroupStore } from './groupStore';

/**
 * The keys are also the names of the chat's fields: editText uses one key to find the wording, the
 * present text and the field to write. `satisfies` checks the entries against Prompt yet keeps the
 * two literal keys for keyof.
 */
const TEXTS = {
  welcome_message: {
    title: 'Welcome message',
    message: 'Sent automatically to each new member when they join.',
    placeholder: 'Welcome to the group! Please introduce yourself…',
    maxLength: 500,
  },
  rules: {
    title: 'Group rules',
    message: 'Shown to members and admins can link to them when moderating.',
    placeholder: '1. Be respectful…\n2. No spam…\n3. Stay on topic…',
    maxLength: 2000,
  },
} satisfies Record<string, Partial<Prompt>>;

function editText(group: GroupStore, feature: keyof typeof TEXTS) {
  const prompt: Prompt = {
    ...TEXTS[feature],
    initialValue: group.getState().chat[feature] ?? '',
    multiline: true,
    optional: true,
    onSubmit: async (text) => {
      // An emptied text is stored as null, which turns the row back to "Off" or "None".
      if (await patchFeature(group, { [feature]: text || null })) closePrompt(group);
    },
  };
  group.setState({ prompt });
}

/** How long messages stay, and what new members read first. */
export function MessageSettings() {
  const { show } = useActionSheet();
  const store = useGroupStore();
  const chat = useGroup((group) => group.chat);
  // 0 and a missing value both become null, so that the "Off" entry, whose seconds are null, gets
  // the mark.
  const timer = chat.disappearing_after_seconds || null;
  const chooseTimer = () =>
    show({
      title: 'Disappearing messages',
      message: 'New messages will be deleted from this chat after the timer expires.',
      actions: [{ seconds: null, label: 'Off' }, ...DISAPPEARING_OPTIONS].map(({ seconds, label }) => ({
        label,
        icon: seconds === timer ? 'checkmark-circle' : 'ellipse-outline',
        // The timer has its own backend call, so this uses change with that call instead of
        // patchFeature.
        onPress: () =>
          change(store, { disappearing_after_seconds: seconds }, (id) => setDisappearingTimer(id, seconds)),
      })),
    });
  return (
    <Section title="Messages">
      <Row
        icon="timer-outline"
        title="Disappearing messages"
        value={disappearingLabel(timer)}
        onPress={chooseTimer}
      />
      <Row
        icon="hand-right-outline"
        title="Welcome message"
        value={chat.welcome_message ? 'On' : 'Off'}
        onPress={() => editText(store, 'welcome_message')}
      />
      <Row
        icon="list-outline"
        title="Group rules"
        value={chat.rules ? 'Set' : 'None'}
        onPress={() => editText(store, 'rules')}
      />
    </Section>
  );
}
