import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { Sheet } from '@/components/ui/Sheet';
import { SheetTitle } from '@/components/ui/SheetTitle';
import { space } from '@/lib/look/theme';

interface SheetBodyProps {
  title: string;
  subtitle?: string;
  onClose: () => void;
  children: ReactNode;
  /** Stays in view below the content, however long that is. */
  footer?: ReactNode;
  /** Leave out around a list of its own. */
  scroll?: boolean;
  /** Margins and gaps for fields; leave out around rows. */
  padded?: boolean;
  /** Puts "Cancel" and the button that saves below the content. */
  onSave?: () => unknown;
  saveLabel?: string;
  canSave?: boolean;
  busy?: boolean;
}

/** A sheet with a title and a cross, for a short form or for details. */
export function FormSheet({ visible, tall, ...body }: SheetBodyProps & { visible: boolean; tall?: boolean }) {
  return (
    <Sheet visible={visible} onClose={body.onClose} style={tall && styles.tall}>
      <SheetBody {...body} />
    </Sheet>
  );
}

/** The inside of one. A component that draws it inside a `Sheet` begins with fresh state at each opening. */
export function SheetBody(props: SheetBodyProps) {
  const { title, subtitle, onClose, children, footer, scroll = true, padded = true } = props;
  const { onSave, saveLabel = 'Save', canSave = true, busy } = props;
  return (
    <>
      <SheetTitle title={title} subtitle={subtitle} onClose={onClose} />
      {scroll ? (
        <ScrollView
          keyboardShouldPersistTaps="handled"
          style={styles.body}
          contentContainerStyle={padded && styles.padded}
        >
          {children}
        </ScrollView>
      ) : (
        <View style={[styles.body, padded && styles.padded]}>{children}</View>
      )}
      {!!footer && <View style={styles.footer}>{footer}</View>}
      {onSave && (
        <View style={[styles.footer, styles.buttons]}>
          <Button label="Cancel" kind="cancel" onPress={onClose} style={styles.cancel} />
          <Button
            label={saveLabel}
            busy={busy}
            busyLabel="Please wait…"
            disabled={!canSave}
            onPress={onSave}
            style={styles.save}
          />
        </View>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  tall: { height: '88%' },
  body: { flexGrow: 1, flexShrink: 1 },
  padded: { paddingHorizontal: space.l, paddingVertical: space.s, gap: space.m },
  footer: { paddingHorizontal: space.l, paddingTop: space.s, gap: space.s },
  buttons: { flexDirection: 'row' },
  cancel: { flex: 1 },
  save: { flex: 2 },
});
