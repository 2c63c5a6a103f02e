/*
 * Starts a recording when it mounts and draws the bar that controls it. The recorder reports each
 * change through `onState`, and the bar is drawn from that state, while the buttons call back into
 * the recorder. Once the state carries a note, playback takes the place of the dot, the clock and
 * the pause and stop buttons. Deleting and sending stay available beside it.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useRef, useState } from 'react';
import { Animated, Pressable, StyleSheet, Text, View } from 'react-native';
import { touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { NATIVE_DRIVER } from '@/lib/look/motion';
import { textOn, type, useTheme } from '@/lib/look/theme';
import { voiceClock } from '@/lib/time/mediaClock';
import { VoiceReview } from './VoiceReview';
import { type RecordedNote, recordVoiceNote, type VoiceNote, type VoiceNoteState } from './voiceNote';

/** Takes the place of the field while a voice message is recorded. */
export function VoiceRecorder(props: {
  held: boolean;
  onSend: (note: RecordedNote) => void;
  onCancel: () => void;
}) {
  const theme = useTheme();
  const [state, setState] = useState<VoiceNoteState>({ phase: 'preparing', ms: 0, note: null });
  // Null until the first effect has run, hence the optional calls below. It is state and not a
  // ref, so the effect that watches `held` runs again once there is a recorder.
  const [voice, setVoice] = useState<VoiceNote | null>(null);
  // The recorder keeps the callbacks it got at the start. Reading the props through this ref lets
  // them reach the handlers of the latest render.
  const handlers = useRef(props);
  handlers.current = props;

  // The empty list keeps a new render from starting a second recording.
  useEffect(() => {
    const started = recordVoiceNote({
      onState: setState,
      onSend: (note) => handlers.current.onSend(note),
      onCancel: () => handlers.current.onCancel(),
    });
    setVoice(started);
    // Unmounting discards the recording. After the delete button was used this is a second call on
    // the same recorder.
    return () => started.discard();
  }, []);

  // Letting go ends it. While the microphone is still being asked for it can't, and the bar's own buttons take over.
  useEffect(() => {
    // The call sits in the cleanup, which React runs when `held` turns from true to false. If
    // `held` is false from the start, nothing is registered and the recording goes on until a
    // button ends it.
    if (props.held && voice) return () => void voice.review();
  }, [props.held, voice]);

  const { phase, ms, note } = state;
  // Pause, stop and send wait for this; delete works while preparing too.
  const ready = phase !== 'preparing';
  const paused = phase === 'paused';
  return (
    <View style={styles.row}>
      <BarIcon
        icon="trash-outline"
        label="Delete voice message"
        color={theme.danger}
        onPress={() => {
          // There may be no recorder yet, so the parent is told directly and not by way of it.
          voice?.discard();
          props.onCancel();
        }}
      />
      {note ? (
        <VoiceReview note={note} />
      ) : (
        <>
          <Dot pulsing={phase === 'recording'} />
          <Text style={[styles.time, { color: theme.text }]}>{voiceClock(ms / 1000)}</Text>
          <Text style={[styles.hint, { color: theme.textMuted }]} numberOfLines={1}>
            {paused ? 'Paused' : ready ? 'Recording…' : 'Preparing…'}
          </Text>
          <BarIcon
            icon={paused ? 'mic-outline' : 'pause'}
            label={paused ? 'Resume recording' : 'Pause recording'}
            color={theme.textMuted}
            disabled={!ready}
            onPress={() => voice?.pauseOrResume()}
          />
          <BarIcon
            icon="stop"
            label="Stop and listen back"
            color={theme.textMuted}
            disabled={!ready}
            onPress={() => voice?.review()}
          />
        </>
      )}
      <BarIcon
        icon="arrow-up"
        label="Send voice message"
        color={textOn(theme.purple)}
        background={theme.purple}
        disabled={!ready}
        onPress={() => voice?.send()}
      />
    </View>
  );
}

function BarIcon(props: {
  icon: IconName;
  label: string;
  color: string;
  background?: string;
  disabled?: boolean;
  onPress: () => void;
}) {
  const { icon, label, color, background, disabled, onPress } = props;
  return (
    <Pressable
      onPress={onPress}
      disabled={disabled}
      hitSlop={touch(4)}
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-disabled={disabled}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: background },
        (pressed || disabled) && { opacity: 0.5 },
      ]}
    >
      <Ionicons name={icon} size={21} color={color} />
    </Pressable>
  );
}

function Dot({ pulsing }: { pulsing: boolean }) {
  const theme = useTheme();
  // The initialiser function makes one animated value that lasts through all renders.
  const [size] = useState(() => new Animated.Value(1));
  const moves = pulsing && !theme.reduceMotion;
  useEffect(() => {
    // A stopped loop can leave the dot half grown, at 1.3 for example, so each change starts from
    // its normal size.
    size.setValue(1);
    if (!moves) return;
    const to = (toValue: number) =>
      Animated.timing(size, { toValue, duration: 700, useNativeDriver: NATIVE_DRIVER });
    // One round takes 1400 ms: 700 up to 1.5 and 700 back to 1.
    const pulse = Animated.loop(Animated.sequence([to(1.5), to(1)]));
    pulse.start();
    return () => pulse.stop();
  }, [moves, size]);
  return (
    <Animated.View
      style={[
        styles.dot,
        { backgroundColor: pulsing ? theme.danger : theme.textMuted, transform: [{ scale: size }] },
      ]}
    />
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: 6, paddingVertical: 7 },
  button: { width: 42, height: 42, borderRadius: 21, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 10, height: 10, borderRadius: 5, marginHorizontal: 6 },
  time: { ...type.row, fontWeight: '600', fontVariant: ['tabular-nums'], minWidth: 42 },
  hint: { ...type.small, flex: 1 },
});
