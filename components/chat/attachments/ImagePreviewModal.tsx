/*
 * Shows one picked photo or video before it goes out, and hands the caller its caption, alt text,
 * file address and sending options in a single onSend call. The outer component mounts the inner
 * one only while there is an address, and the inner one owns the text and choices that the small
 * parts below show and change through callbacks. A send goes through finish, which passes on the
 * address of the file to send, so drawn edits and typed text leave together. Sending doesn't call
 * onClose, so closing the window afterwards is up to the caller.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Arrow } from '@/components/ui/Arrow';
import { ChipChoice } from '@/components/ui/Chip';
import { Pill } from '@/components/ui/display/Pill';
import { EmptyState } from '@/components/ui/EmptyState';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { IconButton } from '@/components/ui/IconButton';
import { PhotoFilterEditor } from '@/components/ui/photoEditor/PhotoFilterEditor';
import { usePhotoEdits } from '@/components/ui/photoEditor/usePhotoEdits';
import { TextField } from '@/components/ui/TextField';
import { TopModal } from '@/components/ui/TopModal';
import { showAlert } from '@/lib/feedback/alerts';
import { a11yHint, touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { DarkTheme, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { KeyboardAvoidingView } from '@/platform/keyboard';
import type { SendQuality } from '@/queries/upload';

/**
 * Milliseconds after which a press on the send button counts as a hold and asks about sound. A
 * shorter press sends at once.
 */
const HOLD_MS = 300;

/**
 * The chips appear in this order. 'standard' has to stay in the list and pass the filter below,
 * because the window falls back to it when the chosen quality isn't offered.
 */
const QUALITIES: { value: SendQuality; label: string; icon?: IconName }[] = [
  { value: 'standard', label: 'Standard' },
  { value: 'hd', label: 'HD' },
  { value: 'original', label: 'Send as file', icon: 'document-outline' },
];

/** A video can't be made better, and a file can be kept. */
const offeredQualities = (isVideo: boolean, viewOnce: boolean) =>
  QUALITIES.filter(({ value }) => !(value === 'hd' && isVideo) && !(value === 'original' && viewOnce));

interface ImagePreviewModalProps {
  /**
   * False hides the window but keeps the state, so under the same uri the text and choices are
   * still there when it shows again.
   */
  visible: boolean;
  /**
   * Null keeps the inner component unmounted, and another address mounts it afresh.
   */
  uri: string | null;
  isVideo: boolean;
  /**
   * Only the starting value. The switch changes a copy, and the outcome comes back in the options
   * of onSend.
   */
  viewOnce: boolean;
  /**
   * Read once at mount: a later change under the same uri does nothing.
   */
  initialCaption?: string;
  onClose: () => void;
  /**
   * The caption comes trimmed and may be empty. The uri is the one that finish hands over, so the
   * caller should upload this one and not the one it passed in.
   */
  onSend: (
    caption: string,
    altText: string | undefined,
    uri: string,
    options: { quality: SendQuality; silent?: true; viewOnce: boolean },
  ) => void;
}

/** One photo or video before it is sent, with its caption and how it should go. */
export function ImagePreviewModal(props: ImagePreviewModalProps) {
  // Everything but what the caller sets starts anew with the next picture.
  return props.uri && <Preview key={props.uri} {...props} uri={props.uri} />;
}

/** It holds all that was typed and drawn outside its window, which goes away behind a call or the chat's PIN. */
function Preview(props: ImagePreviewModalProps & { uri: string }) {
  const { uri, isVideo, onClose, onSend } = props;
  const insets = useSafeAreaInsets();
  const [caption, setCaption] = useState(props.initialCaption ?? '');
  const [altText, setAltText] = useState('');
  const [viewOnce, setViewOnce] = useState(props.viewOnce);
  // What was tapped last, even if it is no longer offered. What gets sent is quality, worked out
  // below.
  const [chosen, setChosen] = useState<SendQuality>('standard');
  // A video shows no editor, yet its send goes through finish as well.
  const { editor, baking, finish } = usePhotoEdits(uri);

  // Worked out on each render, since the view-once switch changes the list. A photo gets all
  // three, a view-once photo loses 'original', a video loses 'hd', and a view-once video is left
  // with 'standard' alone, which hides the chips.
  const qualities = offeredQualities(isVideo, viewOnce);
  // The tapped choice is not overwritten. With 'original' chosen, turning view once on gives
  // 'standard' here, and turning it off brings 'original' back.
  const quality = qualities.some(({ value }) => value === chosen) ? chosen : 'standard';

  // The callback holds the values of the render in which it was made, so text typed while finish
  // is still working doesn't get in. Alt text is dropped for a video, and one of nothing but
  // spaces becomes undefined.
  const send = (silent?: true) =>
    finish((file) =>
      onSend(caption.trim(), (!isVideo && altText.trim()) || undefined, file, { quality, silent, viewOnce }),
    );

  // The caption's onSend is wrapped so that send gets no argument from the input: the first
  // argument means silent.
  return (
    <TopModal visible={props.visible} animation="fade" onClose={onClose}>
      <DarkTheme>
        <KeyboardAvoidingView
          behavior="padding"
          style={[styles.screen, { paddingTop: insets.top, paddingBottom: insets.bottom }]}
        >
          <TopBar viewOnce={viewOnce} onClose={onClose} />
          <View style={styles.body}>
            {isVideo ? (
              <EmptyState icon="videocam" title="Video selected" />
            ) : (
              <PhotoFilterEditor {...editor} />
            )}
          </View>
          <View style={styles.controls}>
            {!isVideo && <AltText value={altText} onChange={setAltText} />}
            {qualities.length > 1 && <ChipChoice options={qualities} value={quality} onChange={setChosen} />}
            <View style={styles.row}>
              <Caption value={caption} onChange={setCaption} onSend={() => send()} />
              <ViewOnceSwitch on={viewOnce} onChange={setViewOnce} />
              <SendButton busy={baking} onSend={send} />
            </View>
          </View>
        </KeyboardAvoidingView>
      </DarkTheme>
    </TopModal>
  );
}

/**
 * The empty view at the end is as wide as the close icon, 28. As a third item under space-between
 * it holds the pill near the middle instead of at the right edge.
 */
function TopBar({ viewOnce, onClose }: { viewOnce: boolean; onClose: () => void }) {
  return (
    <View style={styles.top}>
      <IconButton icon="close" label="Close" size={28} color={theme.white} onPress={onClose} />
      {viewOnce && <Pill icon="flame" label="View once" tone="success" />}
      <View style={styles.balance} />
    </View>
  );
}

/**
 * The text lives in the parent, so folding the field away loses nothing. The row tells its length:
 * 'A red boat' reads as 'Alt text: 10 chars'.
 */
function AltText({ value, onChange }: { value: string; onChange: (text: string) => void }) {
  const { subtle } = useSurfaceColors();
  // The field is mounted anew on each opening, which is why autoFocus brings up the keyboard every
  // time.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Pressable
        onPress={() => setOpen(!isOpen)}
        accessibilityRole="button"
        aria-expanded={isOpen}
        style={styles.altRow}
      >
        <Arrow name={isOpen ? 'chevron-down' : 'chevron-forward'} size={16} color={subtle} />
        <Text style={[type.small, { color: subtle }]}>
          {value ? `Alt text: ${value.length} chars` : 'Add alt text (accessibility)'}
        </Text>
      </Pressable>
      {isOpen && (
        <TextField
          autoFocus
          multiline
          value={value}
          onChangeText={onChange}
          placeholder="Describe this photo for screen readers…"
          maxLength={200}
          minHeight={64}
        />
      )}
    </>
  );
}

/**
 * The value goes up with its spaces and is trimmed only when sent. Trimming here would eat the
 * space after a word while the next one is still to be typed.
 */
function Caption(props: { value: string; onChange: (text: string) => void; onSend: () => void }) {
  const { text, muted, field } = useSurfaceColors();
  return (
    <GrowingInput
      value={props.value}
      onChangeText={props.onChange}
      onSend={props.onSend}
      placeholder="Add a caption…"
      placeholderTextColor={muted}
      maxLength={1000}
      accessibilityLabel="Caption"
      style={[styles.caption, { color: text, backgroundColor: field }]}
    />
  );
}

/**
 * Keeps nothing itself and reports the opposite of what it was given. The hint tells what the
 * state means when on, and what a tap would do when off.
 */
function ViewOnceSwitch({ on, onChange }: { on: boolean; onChange: (on: boolean) => void }) {
  const { muted } = useSurfaceColors();
  return (
    <Pressable
      onPress={() => onChange(!on)}
      accessibilityRole="switch"
      accessibilityLabel="View once"
      accessibilityHint={a11yHint(
        on ? 'Opens once, then it is gone' : 'Make this photo or video open only once',
      )}
      aria-checked={on}
      hitSlop={touch(4)}
      style={[styles.once, on ? styles.onceOn : { borderColor: muted }]}
    >
      <Text style={styles.onceText}>1</Text>
    </Pressable>
  );
}

/**
 * While busy, neither a tap nor a hold does anything, so a second send can't start from this
 * button before the first has its file.
 */
function SendButton({ busy, onSend }: { busy: boolean; onSend: (silent?: true) => void }) {
  // A hold alone sends nothing: only the first choice calls onSend, with true.
  const askSilent = () =>
    showAlert('Send', undefined, [
      { text: 'Send without sound', onPress: () => onSend(true) },
      { text: 'Cancel', style: 'cancel' },
    ]);
  // onPress is wrapped because Pressable passes its press event, which would otherwise arrive as a
  // truthy silent.
  return (
    <Pressable
      onPress={() => onSend()}
      onLongPress={askSilent}
      disabled={busy}
      delayLongPress={HOLD_MS}
      accessibilityRole="button"
      accessibilityLabel="Send"
      accessibilityHint={a11yHint('Hold to send without sound')}
      style={({ pressed }) => [styles.send, pressed && { opacity: 0.7 }]}
    >
      <Ionicons name={busy ? 'hourglass-outline' : 'arrow-up'} size={24} color={theme.white} />
    </Pressable>
  );
}

/**
 * The row lines up at the bottom. A one-line caption and the send button are both 42 high, and the
 * circle of 36 has a margin of 3 below it, which leaves 3 above: 3 + 36 + 3 = 42. As the caption
 * grows towards 120, the two buttons stay level with its last line.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: 'black' },
  top: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 54,
    paddingHorizontal: space.l,
  },
  balance: { width: 28 },
  body: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  controls: { width: '100%', maxWidth: 720, alignSelf: 'center', padding: space.m, gap: space.m },
  altRow: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: space.s },
  caption: {
    ...type.body,
    borderRadius: 21,
    paddingHorizontal: 15,
    paddingVertical: 10,
    flex: 1,
    minWidth: 0,
    minHeight: 42,
    maxHeight: 120,
  },
  once: {
    width: 36,
    height: 36,
    marginBottom: 3,
    borderRadius: 18,
    borderWidth: 2,
    borderStyle: 'dashed',
    alignItems: 'center',
    justifyContent: 'center',
  },
  onceOn: { borderStyle: 'solid', borderColor: theme.teal, backgroundColor: theme.teal },
  onceText: { ...type.body, fontWeight: '700', color: theme.white },
  send: {
    width: 42,
    height: 42,
    borderRadius: 21,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: theme.purple,
  },
});
