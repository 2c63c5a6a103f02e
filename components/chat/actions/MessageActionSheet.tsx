/*
 * Offers quick reactions, a list of actions and a cancel choice for one message. It keeps no
 * state: each tap calls back to the caller, and every way out also calls onClose. Which parts
 * appear depends on what is passed in, so the reaction row needs emojis and the super reactions
 * need their own handler.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { ReactionGlyph } from '@/components/message/reactions/ReactionGlyph';
import { Choice } from '@/components/ui/ActionSheet';
import { ChoiceList } from '@/components/ui/ChoiceList';
import { IconButton } from '@/components/ui/IconButton';
import { Sheet } from '@/components/ui/Sheet';
import { selection } from '@/lib/feedback/haptics';
import { a11yHint } from '@/lib/look/a11y';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';

/**
 * Milliseconds until a press counts as a hold, shorter than the 500 that React Native waits by
 * default.
 */
const HOLD_MS = 350;

interface SheetAction {
  /**
   * Serves as the React key of the row, so it must be unique within one list.
   */
  key: string;
  label: string;
  icon: IconName;
  destructive?: boolean;
  /**
   * The result is dropped, so a handler that returns a promise has to report its own failures.
   */
  onPress: () => unknown;
}

interface MessageActionSheetProps {
  visible: boolean;
  onClose: () => void;
  /** Quick reactions; without any there is no row for them. */
  emojis?: string[];
  onEmoji?: (emoji: string) => void;
  /**
   * Without it the long press, the accessibility hint and the line under the row all go. With it a
   * hold does not also fire onPress, so one touch never sends both kinds of reaction.
   */
  onSuperEmoji?: (emoji: string) => void;
  /** Opens all emoji. */
  onMore?: () => void;
  actions: SheetAction[];
}

/** What can be done with the message that is held. */
export function MessageActionSheet(props: MessageActionSheetProps) {
  // The empty default hides the whole row, and with it the button for more reactions, even if
  // onMore is given.
  const { visible, onClose, emojis = [], onEmoji, onSuperEmoji, onMore, actions } = props;
  const colors = useSurfaceColors();
  const circle = [styles.circle, { backgroundColor: colors.field }];
  return (
    <Sheet visible={visible} onClose={onClose} bottom={space.xxl} style={styles.sheet}>
      {emojis.length > 0 && (
        <View style={styles.emojis}>
          {emojis.map((emoji) => (
            <Pressable
              key={emoji}
              accessibilityRole="button"
              accessibilityLabel={`React with ${emoji}`}
              accessibilityHint={onSuperEmoji && a11yHint('Hold for a super reaction')}
              delayLongPress={HOLD_MS}
              onPress={() => {
                selection();
                // With no handler a tap merely closes the sheet.
                onEmoji?.(emoji);
                onClose();
              }}
              onLongPress={
                onSuperEmoji &&
                (() => {
                  onSuperEmoji(emoji);
                  onClose();
                })
              }
              style={({ pressed }) => [circle, pressed && styles.pressed]}
            >
              <ReactionGlyph emoji={emoji} size={25} style={{ color: colors.text }} />
            </Pressable>
          ))}
          {onMore && (
            <IconButton
              icon="add"
              label="More reactions"
              size={24}
              color={colors.muted}
              onPress={() => {
                selection();
                // Closing comes first, so that an onClose which resets the caller's sheet state
                // can't undo what onMore has just opened.
                onClose();
                onMore();
              }}
              style={circle}
            />
          )}
        </View>
      )}
      {emojis.length > 0 && onSuperEmoji && (
        <Text style={[styles.hint, { color: colors.muted }]}>Hold an emoji for a super reaction</Text>
      )}
      <ChoiceList>
        {actions.map(({ key, label, icon, destructive, onPress }) => (
          <Choice
            key={key}
            label={label}
            icon={icon}
            destructive={destructive}
            onPress={() => {
              // Here the action runs before the closing and isn't awaited. A handler that opens
              // something else must therefore cope with onClose being called right after it.
              onPress();
              onClose();
            }}
          />
        ))}
      </ChoiceList>
      <Choice label="Cancel" icon="close" muted onPress={onClose} />
    </Sheet>
  );
}

/**
 * A pressed circle grows from 44 to about 51 points by a transform, which leaves its neighbours
 * where they are.
 */
const styles = StyleSheet.create({
  sheet: { maxHeight: '92%' },
  emojis: { flexDirection: 'row', justifyContent: 'space-around', padding: space.m, paddingTop: space.xs },
  circle: {
    width: 44,
    height: 44,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { transform: [{ scale: 1.15 }] },
  hint: { ...type.caption, textAlign: 'center', marginTop: -space.xs, marginBottom: space.s },
});
