/*
 * Shows the present text of a message above its earlier versions in a sheet. The earlier ones are
 * loaded only while the sheet is visible and a message id is given, whereas the present text and
 * its time come straight from the caller. Loaded hands over the versions once they are there, and
 * both kinds of text are drawn by the same card.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Pill } from '@/components/ui/display/Pill';
import type { Tone } from '@/components/ui/display/tones';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { unwrap } from '@/lib/backend/result';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate, formatClock } from '@/lib/time/time';
import { getMessageEditHistory } from '@/queries/chat/messages';

interface EditHistoryModalProps {
  visible: boolean;
  onClose: () => void;
  /**
   * Null means that there is nothing to load, whatever visible says.
   */
  messageId: string | null;
  currentContent: string | null;
  currentEditedAt: string | null;
}

/** Every text that a message has had, the present one first. */
export function EditHistoryModal(props: EditHistoryModalProps) {
  const { visible, onClose, messageId, currentContent, currentEditedAt } = props;
  const colors = useSurfaceColors();
  // The time of the last edit is part of the key, so a new edit counts as another load and does
  // not reuse the older list. The assertion on messageId holds because enabled keeps the loader
  // from running without one.
  const history = useLoad(
    ['editHistory', messageId, currentEditedAt],
    () => unwrap(getMessageEditHistory(messageId!)),
    {
      enabled: visible && !!messageId,
    },
  );

  // Numbers count down from the length: of three versions, index 0 is "Version 3" and index 2 is
  // "Version 1". That fits only a list that comes newest first.
  return (
    <Sheet visible={visible} onClose={onClose}>
      <SheetTitle title="Edit history" />
      <Loaded load={history} failure="Could not load the edit history" label="Loading…">
        {(versions) => (
          <ScrollView style={styles.list} contentContainerStyle={styles.versions}>
            <VersionCard label="Current" tone="success" at={currentEditedAt} text={currentContent} />
            {versions.map(({ id, content, edited_at }, index) => (
              <VersionCard
                key={id}
                label={`Version ${versions.length - index}`}
                tone="muted"
                at={edited_at}
                text={content}
              />
            ))}
            {!versions.length && (
              <Text style={[styles.note, { color: colors.muted }]}>No prior versions on record.</Text>
            )}
          </ScrollView>
        )}
      </Loaded>
      <Button label="Close" kind="cancel" onPress={onClose} style={styles.close} />
    </Sheet>
  );
}

/**
 * A null time gives an empty string; handed to Date, null would turn into a day in 1970.
 */
function timeOf(iso: string | null): string {
  const date = iso && new Date(iso);
  return date ? `${formatCalendarDate(date, false)} ${formatClock(date)}` : '';
}

/**
 * Null and an empty text both read "(empty)", so a card never lacks a body.
 */
function VersionCard(props: { label: string; tone: Tone; at: string | null; text: string | null }) {
  const colors = useSurfaceColors();
  return (
    <View style={[styles.version, { backgroundColor: colors.field }]}>
      <View style={styles.line}>
        <Pill label={props.label} tone={props.tone} />
        <Text style={[type.caption, { color: colors.muted }]}>{timeOf(props.at)}</Text>
      </View>
      <Text style={[type.body, { color: colors.text }]}>{props.text || '(empty)'}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  note: { ...type.body, textAlign: 'center', paddingVertical: space.l },
  list: { flexGrow: 0, flexShrink: 1, maxHeight: 380 },
  versions: { paddingHorizontal: space.l, gap: space.s },
  version: { borderRadius: radius.m, padding: space.m, gap: 6 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: space.s },
  close: { marginHorizontal: space.l, marginTop: space.m },
});
