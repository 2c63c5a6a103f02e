import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { useLatest } from '@/lib/async/latest';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { formatCalendarDate, formatClock } from '@/lib/time/time';
import { getMessageEditHistory } from '@/queries/chat/messages';

interface Version {
  id: string;
  content: string | null;
  edited_at: string | null;
}

interface EditHistoryModalProps {
  visible: boolean;
  onClose: () => void;
  messageId: string | null;
  currentContent: string | null;
  currentEditedAt: string | null;
}

/** Every text that a message has had, the present one first. */
export function EditHistoryModal(props: EditHistoryModalProps) {
  const { visible, onClose, messageId, currentContent, currentEditedAt } = props;
  const colors = useSurfaceColors();
  const requests = useLatest();
  const [versions, setVersions] = useState<Version[] | null>(null);
  useEffect(() => {
    if (!visible || !messageId) return;
    setVersions(null);
    const isLatest = requests.start();
    getMessageEditHistory(messageId).then(({ data }) => isLatest() && setVersions(data ?? []));
  }, [visible, messageId, requests]);

  return (
    <Sheet visible={visible} onClose={onClose}>
      <SheetTitle title="Edit history" />
      {versions === null ? (
        <Text style={[styles.note, { color: colors.muted }]}>Loading…</Text>
      ) : (
        <ScrollView style={styles.list} contentContainerStyle={styles.versions}>
          <VersionCard label="Current" color="#10B981" at={currentEditedAt} text={currentContent} />
          {versions.map(({ id, content, edited_at }, index) => (
            <VersionCard
              key={id}
              label={`Version ${versions.length - index}`}
              color={theme.textMuted}
              at={edited_at}
              text={content}
            />
          ))}
          {!versions.length && (
            <Text style={[styles.note, { color: colors.muted }]}>No prior versions on record.</Text>
          )}
        </ScrollView>
      )}
      <Button label="Close" kind="cancel" onPress={onClose} style={styles.close} />
    </Sheet>
  );
}

function timeOf(iso: string | null): string {
  const date = iso && new Date(iso);
  return date ? `${formatCalendarDate(date, false)} ${formatClock(date)}` : '';
}

function VersionCard(props: { label: string; color: string; at: string | null; text: string | null }) {
  const colors = useSurfaceColors();
  return (
    <View style={[styles.version, { backgroundColor: colors.field }]}>
      <View style={styles.line}>
        <Text style={[styles.badge, { backgroundColor: props.color }]}>{props.label}</Text>
        <Text style={[type.caption, { color: colors.muted }]}>{timeOf(props.at)}</Text>
      </View>
      <Text selectable style={[type.body, { color: colors.text }]}>
        {props.text || '(empty)'}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  note: { ...type.body, textAlign: 'center', paddingVertical: space.l },
  list: { flexGrow: 0, flexShrink: 1, maxHeight: 380 },
  versions: { paddingHorizontal: space.l, gap: space.s },
  version: { borderRadius: radius.m, padding: space.m, gap: 6 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: space.s },
  badge: {
    ...type.caption,
    fontWeight: '700',
    color: theme.white,
    borderRadius: radius.s,
    overflow: 'hidden',
    paddingHorizontal: 8,
    paddingVertical: 2,
  },
  close: { marginHorizontal: space.l, marginTop: space.m },
});
