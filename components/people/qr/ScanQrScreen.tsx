/*
 * Scans QR codes and acts on one at a time. The camera hands text to a gate; what the gate takes
 * is sorted by readCode into a screen of the app, a web link or plain text, and act opens the
 * screen or shows a dialog. The gate stays shut until act calls letGo, so each way out that leaves
 * the scanner open has to call it, or no further code would be taken.
 */
import { router, useIsFocused } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { SCRIM } from '@/components/people/profile/tiles';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { Screen } from '@/components/ui/Screen';
import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { confirmAction } from '@/lib/feedback/dialogs';
import { success, tap } from '@/lib/feedback/haptics';
import { radius, space, theme, type } from '@/lib/look/theme';
import { openLink, outsideLink } from '@/lib/navigation/links';
import { copyText } from '@/platform/clipboard';
import { QrCamera, useCameraAccess } from '@/platform/qrCamera';
import { codeGate, readCode } from './scannedCode';

/**
 * Limits only what the dialog shows: of 620 characters the first 500 appear with an ellipsis,
 * while Copy still takes the whole text.
 */
const SHOWN_AT_MOST = 500;

/** A code is somebody else's link: it may not ring anybody, and asks before it joins a room. */
async function mayOpen(path: string): Promise<boolean> {
  const answer = outsideLink(path);
  // An answer other than "ask" is settled without a dialog: "open" passes and the rest is refused.
  if (answer !== 'ask') return answer === 'open';
  return confirmAction({
    title: 'Join this room?',
    message: 'People in the room may hear or see you.',
    action: 'Join',
  });
}

/** Does what a code stands for, and calls `letGo` when the scanner may go on. */
async function act(text: string, letGo: () => void) {
  const code = readCode(text);
  if (code.kind === 'screen') {
    // A refused path frees the gate and scanning goes on. An accepted one keeps it shut, so the
    // camera can't act on another code while this screen is being replaced.
    if (!(await mayOpen(code.path))) return letGo();
    success();
    return router.replace(code.path);
  }
  tap();
  // The gate is let go after the copy has been tried, whether it worked or not.
  const copy = async () => {
    if (!(await copyText(text))) toast('Could not copy', 'error');
    letGo();
  };
  const open = () => {
    openLink(text, router);
    letGo();
  };
  // A web link is shown in full before it opens, because nobody can read a code by eye.
  if (code.kind === 'link') {
    return showAlert(
      'Open this link?',
      text,
      [
        { text: 'Cancel', style: 'cancel', onPress: letGo },
        { text: 'Copy', onPress: copy },
        { text: 'Open', onPress: open },
      ],
      { verbatim: true },
    );
  }
  showAlert(
    'QR code',
    text.length > SHOWN_AT_MOST ? `${text.slice(0, SHOWN_AT_MOST)}…` : text,
    [
      { text: 'Scan again', style: 'cancel', onPress: letGo },
      { text: 'Copy', onPress: copy },
    ],
    { verbatim: true },
  );
}

export function ScanQrScreen() {
  const [allowed, ask] = useCameraAccess();
  // Kept in state so that one gate lasts as long as the screen; a new one on each render would
  // forget the code it holds.
  const [gate] = useState(() => codeGate());
  const isFocused = useIsFocused();

  function handleScanned(scanned: string) {
    // Trimmed first, so that blank text becomes empty, which the gate refuses, and stray spaces
    // don't make the same code look new.
    const text = scanned.trim();
    if (gate.take(text)) act(text, gate.letGo);
  }

  // Once it has been refused for good, the system asks no more and the button would do nothing.
  async function grant() {
    if (!(await ask()))
      showAlert('Camera access required', 'Allow the camera in the settings of your phone or browser.');
  }

  // null means the answer about access is still awaited; only false brings up the button that asks
  // for it.
  if (!allowed) {
    return (
      <Screen style={styles.middle}>
        {allowed === null ? (
          <Words tone="muted">Checking camera…</Words>
        ) : (
          <EmptyState
            icon="camera-outline"
            title="Camera access is needed to scan QR codes."
            action="Grant camera access"
            onAction={grant}
          />
        )}
      </Screen>
    );
  }
  // The camera is mounted only while the screen has focus, so it does not go on scanning beneath
  // another one.
  return (
    <View style={[styles.middle, styles.camera]}>
      {isFocused && <QrCamera onCode={handleScanned} />}
      <View style={styles.frame} />
      <Text style={styles.hint}>Point at a QR code</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  camera: { gap: space.xl, backgroundColor: theme.dark },
  frame: { width: 240, height: 240, borderWidth: 3, borderColor: theme.white, borderRadius: radius.l },
  hint: {
    ...type.body,
    color: theme.white,
    backgroundColor: SCRIM,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    borderRadius: radius.full,
    overflow: 'hidden',
  },
});
