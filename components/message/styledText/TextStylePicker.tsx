/*
 * Shows a sheet where the writer sets the boldness and density of styled text and picks a style
 * for the next message. The two segment rows write straight to the shared text look and leave the
 * sheet open, while a tap on a style goes to the caller through `onPick` and closes it. Each style
 * row reads the same shared look and draws the current sample with StyledText, so a change in the
 * segments shows in the previews at once.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { lineStart } from '@/lib/chat/messageLine';
import { selection } from '@/lib/feedback/haptics';
import { theme as palette, radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import {
  INTENSITY_OPTIONS,
  setTextLook,
  TEXT_STYLES,
  useTextLook,
  WEIGHT_OPTIONS,
} from '@/lib/text/textStyles';
import { StyledText } from './StyledText';

/**
 * Handed to lineStart as the limit for the sample, because each row lays out and animates its own
 * copy of it.
 */
const LONGEST_SAMPLE = 60;

interface TextStylePickerProps {
  visible: boolean;
  /** The chosen style; `null` for normal text. */
  value: string | null;
  /** What is being written: each style shows itself on it. */
  sample: string;
  /**
   * Gets `null` when the row for normal text is tapped, the same form that `value` has.
   */
  onPick: (id: string | null) => void;
  onClose: () => void;
}

/** The styles for the next message. */
export function TextStylePicker({ visible, value, sample, onPick, onClose }: TextStylePickerProps) {
  // Nothing of the look is held in this component: a segment passes only its own field to
  // setTextLook, and the new value comes back through this hook.
  const look = useTextLook();
  return (
    <Sheet visible={visible} onClose={onClose}>
      <SheetTitle
        title="Text style"
        subtitle="For your next message. Messages with links, mentions or hashtags send as normal text."
      />
      <Segments
        label="Boldness"
        options={WEIGHT_OPTIONS}
        value={look.weight}
        onChange={(weight) => setTextLook({ weight })}
      />
      <Segments
        label="Density"
        options={INTENSITY_OPTIONS}
        value={look.intensity}
        onChange={(intensity) => setTextLook({ intensity })}
      />
      <ScrollView style={styles.list} accessibilityRole="radiogroup">
        {visible &&
          TEXT_STYLES.map(({ id, label }) => (
            <StyleRow
              key={id}
              id={id}
              label={label}
              sample={lineStart(sample.trim(), LONGEST_SAMPLE) || 'Hello there'}
              selected={id === (value ?? 'normal')}
              onPress={() => {
                selection();
                // Reported before the sheet closes, so the caller has the choice by the time
                // `onClose` runs.
                onPick(id === 'normal' ? null : id);
                onClose();
              }}
            />
          ))}
      </ScrollView>
    </Sheet>
  );
}

/**
 * One style as a radio button that spans the whole row. Screen readers get only the label, as the
 * preview is hidden from them and would repeat the same sample in each row. The preview is drawn
 * as my own bubble, white on purple in both colour schemes.
 */
function StyleRow(props: {
  id: string;
  label: string;
  sample: string;
  selected: boolean;
  onPress: () => void;
}) {
  const { id, label, sample, selected, onPress } = props;
  const colors = useSurfaceColors();
  // The row for normal text takes only the intensity from here and stays at regular weight,
  // whatever boldness is chosen.
  const look = useTextLook();
  return (
    <Pressable
      onPress={onPress}
      accessibilityRole="radio"
      accessibilityLabel={label}
      aria-checked={selected}
      style={[styles.row, selected && { backgroundColor: colors.tint }]}
    >
      <Text numberOfLines={2} style={[styles.label, { color: colors.text }]}>
        {label}
      </Text>
      <View style={styles.preview} aria-hidden importantForAccessibility="no-hide-descendants">
        <View style={styles.bubble}>
          <StyledText
            text={sample}
            styleId={id}
            isMine
            forceActive
            baseStyle={styles.sample}
            weight={id === 'normal' ? 'regular' : look.weight}
            intensity={look.intensity}
          />
        </View>
      </View>
      <Ionicons
        name={selected ? 'radio-button-on' : 'radio-button-off'}
        size={22}
        color={selected ? palette.purple : colors.muted}
      />
    </Pressable>
  );
}

/** One choice of a few, side by side. */
function Segments<T extends string>(props: {
  label: string;
  /**
   * `T` ties the options, the value and `onChange` together, so a segment can report only a value
   * of its own list.
   */
  options: readonly { value: T; label: string }[];
  /**
   * Comes from the owner, and the highlight moves only when the owner passes a new one.
   */
  value: T;
  onChange: (value: T) => void;
}) {
  const { label, options, value, onChange } = props;
  const colors = useSurfaceColors();
  const { dark } = colors;
  return (
    <View style={styles.choice}>
      <Text style={[styles.choiceLabel, { color: colors.muted }]}>{label}</Text>
      <View
        accessibilityRole="radiogroup"
        style={[styles.segments, { backgroundColor: dark ? 'rgba(255,255,255,0.08)' : '#F3F4F6' }]}
      >
        {options.map((option) => {
          // A value that matches no option leaves all segments unmarked.
          const selected = option.value === value;
          return (
            <Pressable
              key={option.value}
              accessibilityRole="radio"
              accessibilityLabel={`${label}: ${option.label}`}
              aria-checked={selected}
              onPress={() => {
                // A tap on the segment that is already chosen gives the same feedback and calls
                // `onChange` again.
                selection();
                onChange(option.value);
              }}
              style={[styles.segment, selected && (dark ? colors.tintBg : styles.selected)]}
            >
              <Text
                numberOfLines={1}
                style={[
                  styles.segmentLabel,
                  { color: colors.muted },
                  selected && { color: dark ? '#BFDBFE' : palette.purple, fontWeight: '700' },
                ]}
              >
                {option.label}
              </Text>
            </Pressable>
          );
        })}
      </View>
    </View>
  );
}

/**
 * The list takes the height of its rows up to 440, may shrink when the sheet is short, and scrolls
 * beyond that. The fixed label width lines up the previews. A segment's corner radius is that of
 * its track less the padding of 3, which keeps both curves parallel.
 */
const styles = StyleSheet.create({
  list: { flexGrow: 0, flexShrink: 1, maxHeight: 440, marginTop: space.s },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 52,
    paddingHorizontal: space.l,
    paddingVertical: 6,
  },
  label: { ...type.body, fontWeight: '500', width: 92 },
  preview: { flex: 1, alignItems: 'flex-end' },
  bubble: {
    maxWidth: '100%',
    overflow: 'hidden',
    borderRadius: 16,
    borderBottomRightRadius: 6,
    backgroundColor: palette.purple,
  },
  sample: { ...type.body, color: palette.white, paddingHorizontal: 12, paddingVertical: 7 },
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    marginTop: space.s,
  },
  choiceLabel: { ...type.small, width: 64 },
  segments: { flex: 1, flexDirection: 'row', borderRadius: radius.m, padding: 3 },
  segment: {
    flex: 1,
    minHeight: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.m - 3,
  },
  selected: { backgroundColor: palette.white, boxShadow: '0 1px 2px rgba(17,24,39,0.12)' },
  segmentLabel: { ...type.small, fontWeight: '500' },
});
