/*
 * Shows the legal documents in a modal that keeps its own small history. A stack of pages drives
 * it: the top one decides between the list and a document, and the depth decides whether the
 * header button goes back or closes. Cards in the list and links inside a document both push a
 * page. The header button and the modal's own close request share one way back.
 */
import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { LegalBody } from '@/components/account/legal/LegalBody';
import { Arrow } from '@/components/ui/Arrow';
import { Frame } from '@/components/ui/Frame';
import { IconButton } from '@/components/ui/IconButton';
import { TopModal } from '@/components/ui/TopModal';
import { LEGAL_INDEX, LEGAL_UPDATED } from '@/lib/legal';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';

/** A reader over the whole screen that starts at one document, or at the list of all with `null`. */
export function LegalOverlay({ slug, onClose }: { slug: string | null; onClose: () => void }) {
  const colors = useSurfaceColors();
  const insets = useSafeAreaInsets();
  // The bottom entry is the start page and is never popped, so the stack can't become empty.
  // `slug` is read on the first render only; a later change of the prop doesn't move the reader
  // while it stays mounted.
  const [pages, setPages] = useState<(string | null)[]>([slug]);
  // Builds on the pages of this render, so two presses before the next render add one page, not
  // two.
  const open = (next: string) => setPages([...pages, next]);
  // Started at `null` with 'terms' opened, the stack is [null, 'terms']: the first step back
  // returns to the list, the second calls `onClose`.
  const back = () => (pages.length > 1 ? setPages(pages.slice(0, -1)) : onClose());

  // `null` stands for the list of documents.
  const page = pages.at(-1) ?? null;
  const canGoBack = pages.length > 1;
  // The empty view at the end of the header is as wide as the button, which keeps the title
  // centred. The depth is enough as a key for the scroll area, since each move changes it by one.
  return (
    <TopModal visible animation="none" onClose={back}>
      <Frame>
        <View style={[styles.header, { paddingTop: insets.top, borderBottomColor: colors.border }]}>
          <IconButton
            icon={canGoBack ? 'arrow-back' : 'close'}
            label={canGoBack ? 'Back' : 'Close'}
            size={24}
            color={colors.text}
            onPress={back}
            style={styles.button}
          />
          <Text numberOfLines={1} style={[styles.title, { color: colors.text }]}>
            Terms & policies
          </Text>
          <View style={styles.button} />
        </View>
        {/* A fresh scroll area for each page, so that it starts at its top. */}
        <ScrollView
          key={pages.length}
          contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + space.xl }]}
        >
          {page ? <LegalBody slug={page} onOpenDoc={open} /> : <DocumentList onOpen={open} />}
        </ScrollView>
      </Frame>
    </TopModal>
  );
}

/**
 * Draws one card for each index entry and reports the slug of the pressed one; the stack stays
 * with the overlay. Title and summary are joined into one label, so a screen reader speaks the
 * card as a single button.
 */
function DocumentList({ onOpen }: { onOpen: (slug: string) => void }) {
  const colors = useSurfaceColors();
  return (
    <View style={styles.list}>
      <Text style={[type.body, { color: colors.muted }]}>
        These documents are the agreement between you and Halvet, the maker of Vantiro, for using Vantiro.
        Last updated: {LEGAL_UPDATED}.
      </Text>
      {LEGAL_INDEX.map((entry) => (
        <Pressable
          key={entry.slug}
          accessibilityRole="button"
          accessibilityLabel={`${entry.title}. ${entry.summary}`}
          onPress={() => onOpen(entry.slug)}
          style={({ pressed }) => [styles.card, { borderColor: colors.border, opacity: pressed ? 0.7 : 1 }]}
        >
          <View style={styles.cardText}>
            <Text style={[styles.cardTitle, { color: colors.text }]}>{entry.title}</Text>
            <Text style={[type.small, { color: colors.muted }]}>{entry.summary}</Text>
          </View>
          <Arrow name="chevron-forward" size={18} color={colors.muted} />
        </Pressable>
      ))}
    </View>
  );
}

/**
 * Shared type styles are spread first, so that the entries after them win, such as the heavier
 * weight of both titles.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.s,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  button: { width: 44, height: 52, alignItems: 'center', justifyContent: 'center' },
  title: { ...type.title, flex: 1, textAlign: 'center', fontWeight: '700' },
  content: { padding: space.l },
  list: { gap: space.m },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    padding: space.l,
    borderRadius: radius.m,
    borderWidth: 1,
  },
  cardText: { flex: 1, gap: 2 },
  cardTitle: { ...type.row, fontWeight: '700' },
});
