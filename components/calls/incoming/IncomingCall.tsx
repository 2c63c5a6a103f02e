/*
 * Presents a call that rings and offers to answer or decline it. The kind of session in the dock
 * decides the form: a full-screen modal when the person is free, a card on top when they are
 * already talking. Both forms pass the same `call` to `answer` and `decline`, and going back
 * counts as declining. While it rings, the sound plays and the call view's code is fetched ahead,
 * so that answering need not wait for it.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AboveSheets } from '@/components/calls/AboveSheets';
import { loadSessionView } from '@/components/calls/dock/sessionViews';
import { Portrait } from '@/components/calls/Portrait';
import { RoundButton } from '@/components/calls/RoundButton';
import { SessionFrame } from '@/components/calls/SessionFrame';
import { Avatar } from '@/components/ui/Avatar';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { TopModal } from '@/components/ui/TopModal';
import { useDockSession } from '@/lib/calls/callDock';
import { startRinging } from '@/lib/calls/ringtones';
import { DarkTheme, radius, space, theme, useSurfaceColors } from '@/lib/look/theme';
import { useHold } from '@/lib/tips/pageTips';
import { isActive } from '@/platform/appState';
import { showRinging } from '@/platform/callService';
import type { CallWithOther } from '@/queries/calls/calls';
import { answer, callerOf, decline, isTalking } from '@/services/calls/incomingCalls';

type Props = { call: CallWithOther };

/** A call that rings: over the whole screen, or as a card while I am talking to somebody else. */
export function IncomingCall({ call }: Props) {
  // Read through the hook, so that the form changes if the session in the dock starts or ends
  // while this call still rings. No session gives an empty kind.
  const isWaiting = isTalking(useDockSession().session?.kind ?? '');
  // The ring depends on `isWaiting`, so a change of form ends the old ring through the effect's
  // cleanup and starts the other one.
  useEffect(() => startRinging(isWaiting), [isWaiting]);
  // Runs once for each ringing call, as the listener keys this component by the call's id.
  useEffect(() => {
    // The dock tries again, and tells, if this fails.
    loadSessionView('call').catch(() => {});
    // The app's state is looked at only at this moment: an app in front needs no system ringing,
    // and otherwise what `showRinging` returns is the cleanup when the call stops ringing.
    return isActive() ? undefined : showRinging(callerOf(call), `Incoming ${call.type} call`);
  }, []);
  return <DarkTheme>{isWaiting ? <WaitingCall call={call} /> : <RingingCall call={call} />}</DarkTheme>;
}

function RingingCall({ call }: Props) {
  useHold('incoming-call');
  const controls = (
    <>
      <RoundButton icon="call" label="Decline" look="end" onPress={() => decline(call)} />
      <RoundButton
        icon={call.type === 'video' ? 'videocam' : 'call'}
        label="Answer"
        look="answer"
        onPress={() => answer(call)}
      />
    </>
  );
  return (
    <TopModal visible animation="none" onClose={() => decline(call)}>
      <SessionFrame controls={controls}>
        <Portrait
          name={callerOf(call)}
          avatarUrl={call.other?.avatar_url}
          status={`Incoming ${call.type} call`}
        />
      </SessionFrame>
    </TopModal>
  );
}

/**
 * Answering from here is labelled as ending the present call too, since the card shows only while
 * another one goes on.
 */
function WaitingCall({ call }: Props) {
  const { top } = useSafeAreaInsets();
  const { sheet } = useSurfaceColors();
  return (
    <AboveSheets onBack={() => decline(call)}>
      <View style={[styles.place, { top }]}>
        <View accessibilityRole="alert" style={[styles.card, { backgroundColor: sheet }]}>
          <Line gap="m">
            <Avatar url={call.other?.avatar_url} name={callerOf(call)} size={44} />
            <Column gap="xs" grow>
              <Words kind="title" numberOfLines={1}>
                {callerOf(call)}
              </Words>
              <Words kind="muted">{`Waiting ${call.type} call`}</Words>
            </Column>
          </Line>
          <Line>
            <Button label="Decline" kind="destructive" onPress={() => decline(call)} />
            <Button
              label="End and answer"
              color={theme.online}
              onPress={() => answer(call)}
              style={styles.button}
            />
          </Line>
        </View>
      </View>
    </AboveSheets>
  );
}

/**
 * `box-none` on the strip around the card lets touches beside it reach the screen beneath, so the
 * present call stays usable.
 */
const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    left: 0,
    right: 0,
    padding: space.m,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  card: {
    width: '100%',
    maxWidth: 480,
    gap: space.m,
    padding: space.l,
    borderRadius: radius.l,
    boxShadow: '0 6px 18px rgba(0,0,0,0.3)',
  },
  button: { flex: 1 },
});
