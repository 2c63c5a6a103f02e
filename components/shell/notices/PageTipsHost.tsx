/*
 * Draws the active tip from the pageTips store in a sheet, and keeps no state of its own. The
 * sheet is open as long as useActiveTip returns a tip, and its buttons only call back into the
 * store. Closing, "Got it" and the tip's own action dismiss the current tip, while "Don't show
 * tips" switches tips off through setEnabled.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { SheetHeader } from '@/components/shell/frame/SheetHeader';
import { Button } from '@/components/ui/Button';
import { IconButton } from '@/components/ui/IconButton';
import { Sheet } from '@/components/ui/Sheet';
import { touch } from '@/lib/look/a11y';
import { radius, space, theme, type, useSurfaceColors } from '@/lib/look/theme';
import { type ActiveTip, pageTips, useActiveTip } from '@/lib/tips/pageTips';

/**
 * Keyed by the mode type, so a mode added there without a subtitle here fails the type check.
 */
const SUBTITLES: Record<ActiveTip['mode'], string> = {
  intro: 'A few things you can do here',
  new: 'New on this page',
  refresh: "It's been a while — a quick refresher",
};

/** The card that introduces a screen. Mounted once, above the signed-in screens. */
export function PageTipsHost() {
  // The store's dismiss is passed around as a bare function, so it must not depend on being called
  // as a method of pageTips.
  const tip = useActiveTip();
  return (
    <Sheet visible={!!tip} onClose={pageTips.dismiss} bottom={18}>
      {tip && <Tips tip={tip} />}
    </Sheet>
  );
}

/**
 * A component of its own, mounted only while there is a tip, so it can read tip.def without a null
 * check.
 */
function Tips({ tip }: { tip: ActiveTip }) {
  const colors = useSurfaceColors();
  const router = useRouter();
  // The action is optional; without it "Got it" has the row to itself. Item titles serve as list
  // keys further down, so they must differ within one tip.
  const { title, icon, action } = tip.def;
  return (
    <View style={styles.content}>
      <SheetHeader icon={icon} title={title} subtitle={SUBTITLES[tip.mode]}>
        <IconButton icon="close" label="Close tips" color={colors.muted} onPress={pageTips.dismiss} />
      </SheetHeader>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.items}>
        {tip.items.map((item) => (
          <View key={item.title} style={styles.item}>
            <View style={[styles.icon, { backgroundColor: colors.tint }]}>
              <Ionicons name={item.icon} size={20} color={colors.accent} />
            </View>
            <View style={styles.text}>
              <View style={styles.line}>
                <Text style={[styles.title, { color: colors.text }]}>{item.title}</Text>
                {item.isNew && <Text style={styles.badge}>NEW</Text>}
              </View>
              <Text style={[type.small, { color: colors.subtle }]}>{item.body}</Text>
            </View>
          </View>
        ))}
      </ScrollView>
      <View style={styles.buttons}>
        {action && (
          <Button
            label={action.label}
            kind="secondary"
            style={styles.share}
            onPress={() => {
              // Dismissed before moving on, because the sheet lies above the screens and would
              // otherwise still cover the page that opens.
              pageTips.dismiss();
              router.push(action.href);
            }}
          />
        )}
        <Button label="Got it" onPress={pageTips.dismiss} style={styles.share} />
      </View>
      <Pressable
        accessibilityRole="button"
        hitSlop={touch(8)}
        onPress={() => pageTips.setEnabled(false)}
        style={styles.off}
      >
        <Text style={[type.small, { color: colors.muted }]}>Don't show tips</Text>
      </Pressable>
    </View>
  );
}

/**
 * The list takes only the height it needs and scrolls beyond 360, which keeps the buttons below it
 * in view. The badge needs overflow "hidden" so that its background is clipped to the rounded
 * corners on iOS too.
 */
const styles = StyleSheet.create({
  content: { paddingHorizontal: space.xl - 4, paddingTop: space.s, flexShrink: 1 },
  scroll: { maxHeight: 360, flexGrow: 0 },
  items: { gap: 14 },
  item: { flexDirection: 'row', gap: space.m },
  icon: { width: 38, height: 38, borderRadius: radius.m, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, gap: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  title: { ...type.body, fontWeight: '600' },
  badge: {
    fontSize: 10,
    lineHeight: 14,
    fontWeight: '800',
    color: theme.white,
    backgroundColor: theme.purple,
    borderRadius: radius.s,
    overflow: 'hidden',
    paddingHorizontal: 6,
    paddingVertical: 1,
  },
  buttons: { flexDirection: 'row', gap: 10, marginTop: space.xl - 4 },
  share: { flex: 1 },
  off: { alignSelf: 'center', marginTop: space.m, padding: space.xs },
});
