/*
 * Shows a minimized session in a small draggable window, as a picture when there is a video stream
 * and as a one-line bar when there is none. Everything drawn comes from the `DockInfo` passed in,
 * and nothing is kept here: pressing the picture or the bar calls `callDock.expand`, while mute
 * and end go straight to the callbacks in `info`.
 */
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { RoundButton } from '@/components/calls/RoundButton';
import { Avatar } from '@/components/ui/Avatar';
import { Words } from '@/components/ui/display/Words';
import { callDock, type DockInfo } from '@/lib/calls/callDock';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { StreamView } from '@/platform/rtc';
import { Floating } from './Floating';

/** What is left of a session while the person is elsewhere in the app: its picture, or else a pill. */
export function Minimised({ info }: { info: DockInfo }) {
  const { sheet, border } = useSurfaceColors();
  const raised = [styles.raised, { backgroundColor: sheet, borderColor: border }];
  // Both shapes share this look; the surface colours depend on the theme, so they can't be part of
  // the static styles below.
  if (!info.videoStreamURL) {
    return (
      <Floating width={248} height={64}>
        <SessionBar info={info} style={[raised, styles.pill]} />
      </Floating>
    );
  }
  // Order matters among these children: the pressable covers the whole picture, and the buttons
  // come after it so that they lie on top and get their own presses instead of expanding the call.
  return (
    <Floating width={132} height={188}>
      <View style={[raised, styles.video]}>
        <StreamView address={info.videoStreamURL} onTop style={StyleSheet.absoluteFill} />
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Return to call"
          onPress={callDock.expand}
          style={StyleSheet.absoluteFill}
        />
        <Buttons info={info} />
      </View>
    </Floating>
  );
}

/** A session in one line, which leads back to it. */
export function SessionBar({ info, style }: { info: DockInfo; style: StyleProp<ViewStyle> }) {
  // The buttons are siblings of the pressable and not its children, so that ending or muting
  // doesn't also lead back to the session. An empty subtitle falls back to the hint, as `||` is
  // used and not `??`.
  return (
    <View style={[styles.bar, style]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Return to call"
        onPress={callDock.expand}
        style={styles.back}
      >
        <Avatar url={info.avatarUrl} name={info.title} size={40} />
        <View style={styles.texts}>
          <Words kind="title" numberOfLines={1} maxFontSizeMultiplier={1.2}>
            {info.title}
          </Words>
          <Words kind="caption" numberOfLines={1} maxFontSizeMultiplier={1.2}>
            {info.subtitle || 'Tap to return'}
          </Words>
        </View>
      </Pressable>
      <Buttons info={info} />
    </View>
  );
}

/**
 * The mute button is there only if the session gave an `onToggleMute`; the end button is always
 * there.
 */
function Buttons({ info: { muted, onToggleMute, onEnd } }: { info: DockInfo }) {
  return (
    <View style={styles.buttons}>
      {onToggleMute && (
        <RoundButton
          small
          icon={muted ? 'mic-off' : 'mic'}
          label={muted ? 'Unmute' : 'Mute'}
          look={muted ? 'on' : 'plain'}
          onPress={onToggleMute}
        />
      )}
      <RoundButton small icon="close" label="End" look="end" onPress={onEnd} />
    </View>
  );
}

const styles = StyleSheet.create({
  raised: { borderWidth: StyleSheet.hairlineWidth, boxShadow: '0 6px 18px rgba(0,0,0,0.3)' },
  pill: { borderRadius: radius.full },
  video: {
    flex: 1,
    borderRadius: radius.m,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'flex-end',
    padding: space.s,
  },
  bar: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.xs, paddingHorizontal: space.m },
  back: { flex: 1, alignSelf: 'stretch', flexDirection: 'row', alignItems: 'center', gap: space.s },
  texts: { flex: 1 },
  buttons: { flexDirection: 'row', gap: 6 },
});
