/*
 * Shows a sheet for an available app update and sends the user to its download address. The offer
 * comes from the update service's store, and the sheet opens once it is this host's turn and no
 * call session is running. An optional offer can be put off by closing the sheet, by Later or by
 * going to the download; a required one stays until the app itself is replaced or the offer
 * changes.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useEffect } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { SheetHeader } from '@/components/shell/frame/SheetHeader';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { useDockSession } from '@/lib/calls/callDock';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { openOutside } from '@/lib/navigation/links';
import { useTurn } from '@/lib/tips/pageTips';
import { type AppUpdate, appUpdate, useAvailableUpdate } from '@/services/start/appUpdate';

/** Offers a newer build when nothing else asks for attention. */
export function UpdateHost() {
  const offer = useAvailableUpdate();
  const { session } = useDockSession();
  // A call withdraws the request for a turn, so an offer that arrives during a call waits until
  // the session is gone.
  const visible = useTurn('update', !!offer && !session);

  // Hands back what `start` returns, which React then runs as the cleanup on unmount.
  useEffect(() => appUpdate.start(), []);

  return (
    <Sheet visible={visible} onClose={() => !offer?.required && appUpdate.later()} sticky bottom={18}>
      {offer && <Offer update={offer} />}
    </Sheet>
  );
}

/**
 * Draws the offer and leaves out the Later button when the update is required, so Update then
 * fills the whole row.
 */
function Offer({ update }: { update: AppUpdate }) {
  const colors = useSurfaceColors();
  const install = () => {
    openOutside(update.url);
    // A required offer isn't put off here: its sheet is still there when the user returns without
    // having installed, and Update can be tapped again.
    if (!update.required) appUpdate.later();
  };
  return (
    <View style={styles.content}>
      <SheetHeader
        icon="rocket-outline"
        title="Update available"
        subtitle={`Vantiro ${update.version} · build ${update.build}`}
      />
      {update.notes.length > 0 && (
        <ScrollView style={styles.scroll} contentContainerStyle={styles.notes}>
          {update.notes.map((note, index) => (
            <View key={index} style={styles.note}>
              <Ionicons name="sparkles-outline" size={16} color={colors.accent} style={styles.spark} />
              <Text style={[type.body, styles.noteText, { color: colors.text }]}>{note}</Text>
            </View>
          ))}
        </ScrollView>
      )}
      <Text style={[type.small, { color: colors.muted }]}>
        Tap Update to download it, then open the file to install. Your chats and settings stay as they are.
        {update.required && ' This version is needed to keep using the app.'}
      </Text>
      <View style={styles.buttons}>
        {!update.required && (
          <Button label="Later" kind="cancel" onPress={appUpdate.later} style={styles.share} />
        )}
        <Button label="Update" onPress={install} style={styles.share} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  content: { paddingHorizontal: space.xl - 4, paddingTop: space.s, flexShrink: 1 },
  scroll: { maxHeight: 260, flexGrow: 0, marginBottom: space.l },
  notes: { gap: space.s },
  note: { flexDirection: 'row', gap: 10 },
  noteText: { flex: 1 },
  spark: { marginTop: 3 },
  buttons: { flexDirection: 'row', gap: 10, marginTop: space.xl - 4 },
  share: { flex: 1 },
});
