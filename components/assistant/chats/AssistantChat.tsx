/*
 * Shows one conversation with the assistant and the place to write in it. A single hook supplies
 * the loaded chat, the draft and the sending, and its result is passed on to the messages and the
 * composer. A second value says whether the assistant can be used, and decides what stands at the
 * foot: the composer, a notice or a way to the settings. The messages stay readable in each of
 * these cases.
 */
import { StyleSheet, View } from 'react-native';
import { Divider } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { AI_NOT_SET_UP } from '@/queries/assistant/ai';
import { ChatOptions } from './ChatOptions';
import { Conversation } from './Conversation';
import { openAiSettings, useAssistantState } from './shared';
import { type AssistantTalk, useAssistantChat } from './useAssistantChat';

const MISSING = {
  icon: 'sparkles-outline',
  title: 'Chat not found',
  body: 'It may have been deleted.',
} as const;

export function AssistantChat({ id }: { id: string }) {
  const talk = useAssistantChat(id);
  const state = useAssistantState();
  // Changed options are laid over the open chat's own fields, so its messages are kept. The three
  // states are checked one by one, and the composer exists only when the state is 'ready'.
  return (
    <Screen>
      <Loaded load={talk.load} failure="Could not load this chat" missing={MISSING}>
        {({ chat, messages }) => (
          <>
            <ChatOptions
              chat={chat}
              onChanged={(values) => talk.show((open) => ({ ...open, chat: { ...open.chat, ...values } }))}
            />
            <Conversation messages={messages} talk={talk} canSend={state === 'ready'} />
            {state === 'ready' && <Composer {...talk} />}
            {state === 'missing' && <Notice tone="warning" text={AI_NOT_SET_UP} style={styles.notice} />}
            {state === 'off' && <Divider />}
            {state === 'off' && (
              <Row
                icon="sparkles"
                title="AI features are off. Tap to turn them on in Settings."
                onPress={openAiSettings}
              />
            )}
          </>
        )}
      </Loaded>
    </Screen>
  );
}

/**
 * Takes what it needs from the conversation's hook and keeps no state of its own, so the draft
 * isn't tied to this component being on screen.
 */
function Composer({ draft, setDraft, busy, send }: AssistantTalk) {
  const colors = useSurfaceColors();
  // Blocks a second message while one is busy, and a draft of nothing but spaces. The input's own
  // send has to check this as well, since disabling the button doesn't affect it.
  const canSend = !busy && !!draft.trim();
  // The button calls send through a function of its own, so the press event isn't passed along as
  // an argument.
  return (
    <View style={[styles.composer, { borderTopColor: colors.border }]}>
      <GrowingInput
        accessibilityLabel="Message Vantiro AI"
        placeholder="Message Vantiro AI"
        placeholderTextColor={colors.muted}
        maxLength={8000}
        value={draft}
        onChangeText={setDraft}
        onSend={() => canSend && send()}
        style={[
          styles.field,
          { color: colors.text, backgroundColor: colors.field, borderColor: colors.border },
        ]}
      />
      <IconButton
        icon="arrow-up"
        label="Send"
        color={colors.onButton}
        disabled={!canSend}
        onPress={() => send()}
        style={[styles.send, { backgroundColor: colors.button }]}
      />
    </View>
  );
}

/**
 * One line of text makes the field 44 high: 22 for the line, 20 of padding and 2 of border. That
 * matches the button, and the radius of 22 rounds both fully. At 140 the field stops growing,
 * after about five lines, and flex-end keeps the button at the bottom beside it.
 */
const styles = StyleSheet.create({
  notice: { margin: space.m },
  composer: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: space.s,
    padding: space.m,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  field: {
    flexGrow: 1,
    flexShrink: 1,
    maxHeight: 140,
    fontSize: 16,
    lineHeight: 22,
    paddingHorizontal: space.l,
    paddingVertical: 10,
    borderRadius: 22,
    borderWidth: 1,
  },
  send: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
});
