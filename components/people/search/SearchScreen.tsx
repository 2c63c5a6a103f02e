/*
 * Searches people, public chats and messages from one text box and shows the hits in one mixed
 * list. Text and message kind go into useSearch, resultRows flattens its results into rows, and
 * draw picks a component by the kind of row. Kept searches work both ways: useSearch gets the
 * function that records them, and choosing one puts its text back in the box, which starts the
 * search anew.
 */
import { FlashList } from '@shopify/flash-list';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { ChipChoice } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { Notice } from '@/components/ui/display/Notice';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { EmptyState } from '@/components/ui/EmptyState';
import { IconButton } from '@/components/ui/IconButton';
import { Screen } from '@/components/ui/Screen';
import { SearchBox } from '@/components/ui/TextField';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { useMyUserId } from '@/lib/user/session';
import type { MessageSearchKind } from '@/queries/chat/search';
import { ChatHit, MessageHit, PersonHit } from './hits';
import { RecentSearches, SavedSearches, useKeptSearches } from './keptSearches';
import { KINDS, type ResultRow, resultRows } from './resultRows';
import { useJoining } from './useJoining';
import { useSearch } from './useSearch';

/**
 * Typed text is held to this by the box itself; the text the screen opens with doesn't pass
 * through typing, so it is cut separately.
 */
const LONGEST = 100;

/** People, public chats and my messages in one search. */
export function SearchScreen({ initial = '' }: { initial?: string }) {
  const me = useMyUserId() ?? '';
  const { accent } = useSurfaceColors();
  const [text, setText] = useState(initial.slice(0, LONGEST));
  const [kind, setKind] = useState<MessageSearchKind>('all');
  const kept = useKeptSearches(me);
  const search = useSearch(text, kind, kept.record);
  // Called once here and handed to each chat row, so the rows share one joining state instead of
  // keeping their own.
  const joins = useJoining();
  // True only when there is a search and it has finished. Saving and the "No results" message wait
  // for it, so neither shows up halfway through.
  const isSettled = search.isSearch && !search.searching;

  // Each row kind has its own case; a new kind in ResultRow needs one too, or its row would draw
  // nothing.
  function draw(row: ResultRow) {
    switch (row.kind) {
      case 'heading':
        return <SectionLabel style={styles.inset}>{row.text}</SectionLabel>;
      case 'note':
        return (
          <Words tone="muted" style={styles.note}>
            {row.text}
          </Words>
        );
      // The chips are a row of the list and scroll with it. Their spinner covers the wait for
      // messages alone, apart from the one beside the search box.
      case 'kinds':
        return (
          <>
            <ChipChoice scroll options={KINDS} value={kind} onChange={setKind} />
            {search.awaitsMessages && <ActivityIndicator color={accent} style={styles.note} />}
          </>
        );
      case 'person':
        return <PersonHit person={row.person} />;
      case 'chat':
        return <ChatHit chat={row.chat} joins={joins} />;
      case 'message':
        return <MessageHit message={row.message} me={me} />;
    }
  }

  // The list's empty part has two uses: recent searches while the box is blank, and "No results"
  // once a search has settled. After a failure only the notice shows, since missing results don't
  // prove that there are none. getItemType lets FlashList reuse a row's view for rows of the same
  // kind, and taps are let through while the keyboard is up, so that a hit opens at the first
  // touch.
  return (
    <Screen>
      <Line gap="m" style={styles.bar}>
        <SearchBox
          autoFocus
          placeholder="Search people, chats and messages…"
          maxLength={LONGEST}
          value={text}
          onChangeText={setText}
          style={styles.field}
        />
        {search.searching && <ActivityIndicator color={accent} size={22} />}
        {isSettled && (
          <IconButton
            icon="bookmark-outline"
            label="Save this search"
            color={accent}
            onPress={() => kept.save(text.trim())}
          />
        )}
      </Line>
      <SavedSearches kept={kept} onSearch={setText} />
      {search.hasFailed && (
        <Notice
          tone="warning"
          text="Some results could not be loaded."
          action="Try again"
          onAction={search.reload}
          style={styles.failure}
        />
      )}
      <FlashList
        data={resultRows(search, kind)}
        keyExtractor={(row) => row.key}
        getItemType={(row) => row.kind}
        renderItem={({ item }) => draw(item)}
        keyboardShouldPersistTaps="handled"
        maintainVisibleContentPosition={{ disabled: true }}
        onEndReached={search.more.ask}
        ListEmptyComponent={
          <View>
            {!text.trim() && <RecentSearches kept={kept} onSearch={setText} />}
            {isSettled && !search.hasFailed && (
              <EmptyState icon="search-outline" title={`No results for "${text}"`} />
            )}
          </View>
        }
        ListFooterComponent={
          search.more.isReading ? (
            <Words center tone="muted" style={styles.note}>
              Loading…
            </Words>
          ) : null
        }
      />
    </Screen>
  );
}

/**
 * The list itself has no side padding, so headings and notes bring their own space.l to line up
 * with the search bar.
 */
const styles = StyleSheet.create({
  bar: { paddingHorizontal: space.l, paddingTop: space.m, paddingBottom: space.xs },
  field: { flex: 1 },
  inset: { paddingHorizontal: space.l },
  note: { padding: space.l },
  failure: { marginHorizontal: space.l, marginTop: space.s },
});
