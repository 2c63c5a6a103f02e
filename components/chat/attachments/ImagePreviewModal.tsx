import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Arrow } from '@/components/ui/Arrow';
import { GrowingInput } from '@/components/ui/GrowingInput';
import { IconButton } from '@/components/ui/IconButton';
import { PhotoFilterEditor } from '@/components/ui/photoEditor/PhotoFilterEditor';
import { usePhotoEdits } from '@/components/ui/photoEditor/usePhotoEdits';
import { TopModal } from '@/components/ui/TopModal';
import { showAlert } from '@/lib/feedback/alerts';
import { a11yHint, touch } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { DarkTheme, radius, space, theme, type } from '@/lib/look/theme';
import { KeyboardAvoidingView } from '@/platform/keyboard';
import type { SendQuality } from '@/queries/upload';

const HOLD_MS = 300;

const QUALITIES: { key: SendQuality; label: string; icon?: IconName }[] = [
  { key: 'standard', label: 'Standard' },
  { key: 'hd', label: 'HD' },
  { key: 'original', label: 'Send as file', icon: 'document-outline' },
];

/** A video can't be made better, and a file can be kept. */
const offeredQualities = (isVideo: boolean, viewOnce: boolean) =>
  QUALITIES.filter(({ key }) => !(key === 'hd' && isVideo) && !(key === 'original' && viewOnce));

interface ImagePreviewModalProps {
  visible: boolean;
  uri: string | null;
  isVideo: boolean;
  viewOnce: boolean;
  initialCaption?: string;
  onClose: () => void;
  onSend: (
    caption: string,
    altText: string | undefined,
    uri: string,
    options: { quality: SendQuality; silent?: true; viewOnce: boolean },
  ) => void;
}

/** One photo or video before it is sent, with its caption and how it should go. */
export function ImagePreviewModal(props: ImagePreviewModalProps) {
  if (!props.uri) return null;
  return (
    <TopModal visible={props.visible} animation="fade" onClose={props.onClose}>
      <DarkTheme>
        {/* Everything but what the caller sets starts anew with the next picture. */}
        <Preview key={props.uri} {...props} uri={props.uri} />
      </DarkTheme>
    </TopModal>
  );
}

function Preview(props: ImagePreviewModalProps & { uri: string }) {
  const { uri, isVideo, onClose, onSend } = props;
  const insets = useSafeAreaInsets();
  const [caption, setCaption] = useState(props.initialCaption ?? '');
  const [altText, setAltText] = useState('');
  const [altOpen, setAltOpen] = useState(false);
  const [viewOnce, setViewOnce] = useState(props.viewOnce);
  const [chosen, setChosen] = useState<SendQuality>('standard');
  const { editor, baking, finish } = usePhotoEdits(uri);
  useEffect(() => setViewOnce(props.viewOnce), [props.viewOnce]);

  const qualities = offeredQualities(isVideo, viewOnce);
  const quality = qualities.some(({ key }) => key === chosen) ? chosen : 'standard';

  const send = (silent?: true) =>
    finish((file) =>
      onSend(caption.trim(), (!isVideo && altText.trim()) || undefined, file, { quality, silent, viewOnce }),
    );
  const askSilent = () =>
    showAlert('Send', undefined, [
      { text: 'Send without sound', onPress: () => send(true) },
      { text: 'Cancel', style: 'cancel' },
    ]);

  return (
    <KeyboardAvoidingView
      behavior="padding"
      style={[styles.screen, { paddingTop: insets.top, paddingBottom: insets.bottom }]}
    >
      <View style={styles.top}>
        <IconButton icon="close" label="Close" size={28} color={theme.white} onPress={onClose} />
        {viewOnce && (
          <View style={styles.badge}>
            <Ionicons name="flame" size={14} color={theme.white} />
            <Text style={styles.badgeText}>View once</Text>
          </View>
        )}
        <View style={styles.balance} />
      </View>

      <View style={styles.body}>
        {isVideo ? (
          <>
            <Ionicons name="videocam" size={52} color="#9CA3AF" />
            <Text style={styles.hint}>Video selected</Text>
          </>
        ) : (
          <PhotoFilterEditor {...editor} />
        )}
      </View>

      <View style={styles.controls}>
        {!isVideo && (
          <>
            <Pressable
              onPress={() => setAltOpen(!altOpen)}
              accessibilityRole="button"
              aria-expanded={altOpen}
              style={styles.altRow}
            >
              <Arrow name={altOpen ? 'chevron-down' : 'chevron-forward'} size={16} color="#D1D5DB" />
              <Text style={styles.altLabel}>
                {altText ? `Alt text: ${altText.length} chars` : 'Add alt text (accessibility)'}
              </Text>
            </Pressable>
            {altOpen && (
              <TextInput
                autoFocus
                value={altText}
                onChangeText={setAltText}
                placeholder="Describe this photo for screen readers…"
                placeholderTextColor="#9CA3AF"
                maxLength={200}
                multiline
                style={[styles.field, styles.alt]}
              />
            )}
          </>
        )}
        {qualities.length > 1 && (
          <View style={styles.chips} accessibilityRole="radiogroup">
            {qualities.map(({ key, label, icon }) => (
              <Pressable
                key={key}
                onPress={() => setChosen(key)}
                accessibilityRole="radio"
                accessibilityLabel={label}
                aria-checked={key === quality}
                style={[styles.chip, key === quality && styles.chosen]}
              >
                {icon && <Ionicons name={icon} size={14} color={theme.white} />}
                <Text style={styles.chipText}>{label}</Text>
              </Pressable>
            ))}
          </View>
        )}
        <View style={styles.row}>
          <GrowingInput
            value={caption}
            onChangeText={setCaption}
            onSend={() => send()}
            placeholder="Add a caption…"
            placeholderTextColor="#9CA3AF"
            maxLength={1000}
            accessibilityLabel="Caption"
            style={[styles.field, styles.caption]}
          />
          <Pressable
            onPress={() => setViewOnce(!viewOnce)}
            accessibilityRole="switch"
            accessibilityLabel="View once"
            accessibilityHint={a11yHint(
              viewOnce ? 'Opens once, then it is gone' : 'Make this photo or video open only once',
            )}
            aria-checked={viewOnce}
            hitSlop={touch(4)}
            style={[styles.once, viewOnce && styles.onceOn]}
          >
            <Text style={styles.onceText}>1</Text>
          </Pressable>
          <Pressable
            onPress={() => send()}
            onLongPress={askSilent}
            disabled={baking}
            delayLongPress={HOLD_MS}
            accessibilityRole="button"
            accessibilityLabel="Send"
            accessibilityHint={a11yHint('Hold to send without sound')}
            style={({ pressed }) => [styles.send, pressed && { opacity: 0.7 }]}
          >
            <Ionicons name={baking ? 'hourglass-outline' : 'arrow-up'} size={24} color={theme.white} />
          </Pressable>
        </View>
      </View>
    </KeyboardAvoidingView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  top: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 54,
    paddingHorizontal: space.l,
  },
  balance: { width: 28 },
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    backgroundColor: 'rgba(20,184,166,0.35)',
    borderRadius: radius.full,
    paddingHorizontal: space.m,
    paddingVertical: 5,
  },
  badgeText: { ...type.small, fontWeight: '600', color: theme.white },
  body: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.s },
  hint: { ...type.body, color: '#D1D5DB' },
  controls: { width: '100%', maxWidth: 720, alignSelf: 'center', padding: space.m, gap: space.m },
  altRow: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  altLabel: { ...type.small, color: '#D1D5DB' },
  field: {
    ...type.body,
    color: theme.white,
    backgroundColor: '#1F1F33',
    borderRadius: 21,
    paddingHorizontal: 15,
    paddingVertical: 10,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  alt: { minHeight: 64 },
  chips: { flexDirection: 'row', gap: space.s },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    borderRadius: radius.full,
    backgroundColor: '#1F1F33',
    paddingHorizontal: 14,
    paddingVertical: 7,
  },
  chosen: { backgroundColor: theme.purple },
  chipText: { ...type.small, fontWeight: '600', color: theme.white },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: space.s },
  caption: { flex: 1, minWidth: 0, minHeight: 42, maxHeight: 120 },
  once: {
    width: 36,
    height: 36,
    marginBottom: 3,
    borderRadius: 18,
    borderWidth: 2,
    borderStyle: 'dashed',
    borderColor: '#9CA3AF',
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
