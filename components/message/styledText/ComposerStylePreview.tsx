/*
 * Shows a draft in a bar as it would look with its text style or emoji set, with a note and, for a
 * style, a button to remove it. The trimmed draft decides whether the bar shows and what the note
 * says, while a shortened copy is what gets drawn. A draft that can't be styled falls back to
 * plain text with emoji.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { StyleSheet, Text, View } from 'react-native';
import { emojiNodes } from '@/components/message/emoji/emojiNodes';
import { IconButton } from '@/components/ui/IconButton';
import { lineStart } from '@/lib/chat/messageLine';
import { theme as palette, space, type, useSurfaceColors, useTheme } from '@/lib/look/theme';
import { useEmojiStyle } from '@/lib/settings/emojiStyle';
import { hasEmoji } from '@/lib/text/emoji';
import { canStyleText, styleNote, useTextLook } from '@/lib/text/textStyles';
import { StyledText } from './StyledText';

/**
 * Counted in string length: a draft of 140 passes whole, one of 141 goes through lineStart and
 * gains an ellipsis.
 */
const LONGEST = 140;

/** Shows above the field how the draft will look; nothing when it will look as it does in the field. */
export function ComposerStylePreview(props: { text: string; styleId: string | null; onClear: () => void }) {
  const { styleId, onClear } = props;
  const theme = useTheme();
  const colors = useSurfaceColors();
  const emojiStyle = useEmojiStyle();
  const look = useTextLook();
  const draft = props.text.trim();
  // Stands after the hooks, which must run in the same order on every render. With a style chosen
  // the bar stays even for an empty draft, with the note but no bubble.
  if (!styleId && (emojiStyle === 'system' || !hasEmoji(draft))) return null;

  const shown = draft.length > LONGEST ? `${lineStart(draft, LONGEST)}…` : draft;
  return (
    <View
      style={[
        styles.bar,
        { backgroundColor: colors.dark ? theme.surface : '#EFF6FF', borderTopColor: theme.divider },
      ]}
    >
      <Ionicons
        name={styleId ? 'color-wand-outline' : 'happy-outline'}
        size={20}
        color={palette.purple}
        style={styles.icon}
      />
      <View style={styles.middle}>
        <Text numberOfLines={1} style={[styles.note, { color: colors.accent }]}>
          {styleId ? styleNote(styleId, look, draft) : 'Preview'}
        </Text>
        {!!draft && (
          <View style={styles.bubble}>
            {styleId && canStyleText(draft) ? (
              <StyledText
                text={shown}
                styleId={styleId}
                isMine
                forceActive
                baseStyle={styles.text}
                {...look}
              />
            ) : (
              <Text numberOfLines={2} style={styles.text}>
                {emojiNodes(shown, { style: emojiStyle, fontSize: styles.text.fontSize })}
              </Text>
            )}
          </View>
        )}
      </View>
      {styleId && (
        <IconButton icon="close-circle" label="Remove text style" color={palette.purple} onPress={onClear} />
      )}
    </View>
  );
}

/**
 * The bubble clips at 84 points. At normal font scale the plain branch stays within that: two
 * lines of 19 and padding of 5 above and below make 48.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.s,
    borderTopWidth: StyleSheet.hairlineWidth,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
  },
  icon: { marginTop: -1 },
  middle: { flex: 1, alignItems: 'flex-start', gap: space.xs },
  note: { ...type.small, fontWeight: '700' },
  bubble: {
    maxWidth: '100%',
    maxHeight: 84,
    overflow: 'hidden',
    borderRadius: 14,
    backgroundColor: palette.purple,
  },
  text: { fontSize: 14, lineHeight: 19, color: palette.white, paddingHorizontal: 11, paddingVertical: 5 },
});
