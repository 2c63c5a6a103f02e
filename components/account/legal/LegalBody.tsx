/*
 * Loads the legal documents, picks the one with the given slug and draws its blocks as native
 * text. The result of the load is kept in one state, whose value chooses between spinner, message
 * and document. Blocks pass their runs of text to one shared renderer, where pressing a link
 * either asks the host for another document or opens the target outside.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import {
  LEGAL_UPDATED,
  type LegalBlock,
  type LegalDocument,
  type LegalSpan,
  legalEntry,
  loadLegalDocs,
} from '@/lib/legal';
import { radius, space, useSurfaceColors } from '@/lib/look/theme';
import { openOutside } from '@/lib/navigation/links';

/** One legal document, for a host that scrolls. Links to other documents go to `onOpenDoc`. */
export function LegalBody({ slug, onOpenDoc }: { slug: string; onOpenDoc: (slug: string) => void }) {
  const colors = useSurfaceColors();
  // `undefined` while it loads, `null` when there is none.
  const [doc, setDoc] = useState<LegalDocument | null>();

  useEffect(() => {
    // Marks this run of the effect as over. The load can't be cancelled here, so a late answer for
    // an earlier slug must not replace the document of the current one.
    let gone = false;
    // Back to the spinner, or the former document would stay in view while the new one loads.
    setDoc(undefined);
    // A slug that isn't in the list and a load that fails both end as `null` and show the same
    // message. The catch stands before the last step, so that step also runs after a failure and
    // ends the spinner.
    loadLegalDocs()
      .then((docs) => docs.find((one) => one.slug === slug) ?? null)
      .catch(() => null)
      .then((found) => !gone && setDoc(found));
    return () => {
      gone = true;
    };
  }, [slug]);

  if (doc === undefined) return <ActivityIndicator color={colors.accent} style={styles.loading} />;
  if (doc === null) {
    return (
      <Text style={[styles.text, { color: colors.muted }]}>
        This document could not be opened. Please try again.
      </Text>
    );
  }
  // A date on the document's own index entry wins over the shared one. Index keys are enough, as
  // the blocks of a loaded document aren't reordered here.
  return (
    <View>
      <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
        {doc.title}
      </Text>
      <Text style={[styles.updated, { color: colors.muted }]}>
        Last updated: {legalEntry(slug)?.updated ?? LEGAL_UPDATED}
      </Text>
      {doc.blocks.map((block, index) => (
        <Block key={index} block={block} onOpenDoc={onOpenDoc} />
      ))}
    </View>
  );
}

function Block({ block, onOpenDoc }: { block: LegalBlock; onOpenDoc: (slug: string) => void }) {
  const colors = useSurfaceColors();
  const subtle = [styles.text, { color: colors.subtle }];
  switch (block.t) {
    case 'h2':
    // The tag doubles as the style name, so a further heading level would need a style called the
    // same.
    case 'h3':
      return (
        <Text accessibilityRole="header" style={[styles[block.t], { color: colors.text }]}>
          {block.text}
        </Text>
      );
    case 'note':
      return (
        <View style={[styles.note, { backgroundColor: colors.tint, borderLeftColor: colors.accent }]}>
          <Text style={[styles.text, { color: colors.text }]}>
            <Spans spans={block.spans} onOpenDoc={onOpenDoc} />
          </Text>
        </View>
      );
    // Each item is a list of spans. The bullet is a Text of its own beside it, so wrapped lines
    // don't run under the bullet.
    case 'ul':
      return (
        <View style={styles.list}>
          {block.items.map((item, index) => (
            <View key={index} style={styles.item}>
              <Text style={[styles.text, styles.bullet, { color: colors.muted }]}>•</Text>
              <Text style={[subtle, styles.itemText]}>
                <Spans spans={item} onOpenDoc={onOpenDoc} />
              </Text>
            </View>
          ))}
        </View>
      );
    // Every tag not named above is drawn as a paragraph, so its block must carry `spans`.
    default:
      return (
        <Text style={[subtle, styles.paragraph]}>
          <Spans spans={block.spans} onOpenDoc={onOpenDoc} />
        </Text>
      );
  }
}

function Spans({ spans, onOpenDoc }: { spans: LegalSpan[]; onOpenDoc: (slug: string) => void }) {
  const colors = useSurfaceColors();
  const follow = (href: string) => {
    // Only a path with a leading slash can name a document: '/privacy' is looked up as 'privacy'.
    // If the index has no such entry, the href goes outside unchanged, like a full address.
    const entry = href.startsWith('/') ? legalEntry(href.slice(1)) : null;
    if (entry) onOpenDoc(entry.slug);
    else openOutside(href);
  };
  // Gives back bare Text pieces, which flow as one paragraph because the callers wrap them in a
  // Text. An empty href counts as no link.
  return spans.map(({ s, b, href }, index) =>
    href ? (
      <Text
        key={index}
        accessibilityRole="link"
        onPress={() => follow(href)}
        style={[styles.link, { color: colors.accent }]}
      >
        {s}
      </Text>
    ) : (
      <Text key={index} style={b && styles.bold}>
        {s}
      </Text>
    ),
  );
}

const styles = StyleSheet.create({
  loading: { marginVertical: 60 },
  title: { fontSize: 24, lineHeight: 30, fontWeight: '800' },
  updated: { fontSize: 13, lineHeight: 18, marginTop: space.xs, marginBottom: space.l },
  h2: { fontSize: 18, lineHeight: 24, fontWeight: '700', marginTop: 22, marginBottom: 8 },
  h3: { fontSize: 15.5, lineHeight: 22, fontWeight: '700', marginTop: space.m, marginBottom: 6 },
  text: { fontSize: 15, lineHeight: 23 },
  paragraph: { marginBottom: space.m },
  note: { borderRadius: radius.s, borderLeftWidth: 4, padding: space.m, marginBottom: space.l },
  list: { marginBottom: space.s },
  item: { flexDirection: 'row', marginBottom: 6 },
  bullet: { width: 18 },
  itemText: { flex: 1 },
  link: { textDecorationLine: 'underline' },
  bold: { fontWeight: '700' },
});
