/*
 * Lets a person choose an emoji, or a picture of their own, from tabs or by a search. A search
 * that is not blank replaces the tabs and their content with its results. Each choice ends in
 * `pick`, which reports the value and closes the sheet; emoji pass through `pickEmoji` first, so
 * that they are remembered as recent. Names of single emoji are asked for only when no category
 * matches.
 */
import { useEffect, useMemo, useState } from 'react';
import { FlatList, Pressable, ScrollView, StyleSheet, Text } from 'react-native';
import { pushRecentEmoji, recentEmojis } from '@/components/message/emoji/recentEmojis';
import { Sheet } from '@/components/ui/Sheet';
import { TextField } from '@/components/ui/TextField';
import { useLatest } from '@/lib/async/latest';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { applySkinTone } from '@/lib/settings/emojiStyle';
import { usePrefs } from '@/lib/settings/prefs';
import { useUserStore } from '@/lib/user/userStore';
import { CUSTOM_PREFIX, customReactionsOn, isCustomReaction } from '@/services/message/customReactions';
import { CustomReactionGrid } from './CustomReactionGrid';
import { EMOJI_CATEGORIES, emojisNamed, emojisOfCategories } from './emojiCategories';

interface EmojiPickerProps {
  visible: boolean;
  onClose: () => void;
  /** An emoji, or "custom:" and the id of a picture. */
  onPick: (value: string) => void;
  /** Without one there are no pictures to react with. */
  userId?: string | null;
}

/**
 * Sets both `numColumns` and the cell width, 100 / 8 = 12.5%, so that a full row fills the grid
 * exactly.
 */
const COLUMNS = 8;

/** All emoji, and a person's own pictures. It stays mounted, so that it opens where it was left. */
export function EmojiPicker({ visible, onClose, onPick, userId }: EmojiPickerProps) {
  const tone = usePrefs().emoji_skin_tone;
  const recent = useUserStore(recentEmojis);
  const [chosenTab, setTab] = useState('recents');
  const [search, setSearch] = useState('');
  const found = useSearch(search);
  const hasCustom = !!userId && customReactionsOn();
  // The custom tab can go while it is chosen, for instance when `userId` becomes null. The choice
  // is then read as 'recents' but not overwritten, so it counts again once the pictures are back.
  const tab = chosenTab === 'custom' && !hasCustom ? 'recents' : chosenTab;

  useEffect(() => {
    recentEmojis.load();
  }, []);

  const pick = (value: string) => {
    onPick(value);
    onClose();
  };
  const pickEmoji = (emoji: string) => {
    // At worst it is missing among the recent ones.
    pushRecentEmoji(emoji).catch(() => {});
    // Does not wait for the saving above, so the choice is reported and the sheet closed at once.
    pick(emoji);
  };

  // The recent ones may include pictures, which the grid could only write out as "custom:" and an
  // id, so they are left out. The skin tone is applied to categories here, while recent emoji are
  // shown as they were stored.
  const ofTab = useMemo(() => {
    if (tab === 'recents') return recent.filter((value) => !isCustomReaction(value));
    const category = EMOJI_CATEGORIES.find(({ key }) => key === tab);
    return category?.emojis.map((emoji) => applySkinTone(emoji, tone)) ?? [];
  }, [tab, recent, tone]);

  // These keys are the values of `chosenTab`, so no category may use 'recents' or 'custom' as its
  // own.
  const tabs = [
    { key: 'recents', label: 'Recent', icon: '🕘' },
    ...(hasCustom ? [{ key: 'custom', label: 'Custom', icon: '✨' }] : []),
    ...EMOJI_CATEGORIES.map(({ key, label, icon }) => ({ key, label, icon: applySkinTone(icon, tone) })),
  ];
  const isSearching = !!search.trim();
  // The key gives each tab a new `EmojiGrid`, which starts at the top instead of at the scroll
  // position of the tab before. All searches share one key, so that grid stays mounted while
  // somebody types.
  return (
    <Sheet visible={visible} onClose={onClose} style={styles.sheet}>
      <TextField
        icon="search"
        placeholder="Search categories…"
        value={search}
        onChangeText={setSearch}
        autoCapitalize="none"
        autoCorrect={false}
        clearable
        style={styles.search}
      />
      {!isSearching && <Tabs tabs={tabs} selected={tab} onSelect={setTab} />}
      {!isSearching && tab === 'custom' && userId ? (
        <CustomReactionGrid userId={userId} onPick={({ id }) => pick(`${CUSTOM_PREFIX}${id}`)} />
      ) : (
        <EmojiGrid
          key={isSearching ? 'search' : tab}
          emojis={isSearching ? found : ofTab}
          empty={isSearching || tab !== 'recents' ? 'No matches' : 'No recent emojis yet'}
          onPick={pickEmoji}
        />
      )}
    </Sheet>
  );
}

/** Whole categories by their name; where none is called so, single emoji by theirs. `null` while those load. */
function useSearch(search: string): string[] | null {
  const categories = useMemo(() => (search.trim() ? emojisOfCategories(search) : []), [search]);
  const [named, setNamed] = useState<string[] | null>(null);
  const requests = useLatest();
  // True only for a search with text that matches no category; a blank one gives an empty list and
  // asks for nothing.
  const needsNames = !!search.trim() && !categories.length;
  useEffect(() => {
    if (!needsNames) return;
    // Each search gets its own check, so a slow answer for 'ca' does not replace the one for
    // 'cat'. A failure becomes an empty list, which shows 'No matches' instead of waiting on.
    const isLatest = requests.start();
    emojisNamed(search).then(
      (emojis) => isLatest() && setNamed(emojis),
      () => isLatest() && setNamed([]),
    );
  }, [search, needsNames, requests]);
  return needsNames ? named : categories;
}

/**
 * Shows icons only; the label is there for screen readers.
 */
function Tabs(props: {
  tabs: { key: string; label: string; icon: string }[];
  selected: string;
  onSelect: (key: string) => void;
}) {
  const colors = useSurfaceColors();
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      accessibilityRole="tablist"
      style={styles.tabs}
      contentContainerStyle={styles.tabRow}
    >
      {props.tabs.map(({ key, label, icon }) => {
        const isSelected = key === props.selected;
        return (
          <Pressable
            key={key}
            accessibilityRole="tab"
            accessibilityLabel={label}
            aria-selected={isSelected}
            onPress={() => props.onSelect(key)}
            style={[styles.tab, isSelected && { backgroundColor: colors.tint }]}
          >
            <Text style={styles.tabIcon}>{icon}</Text>
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

function EmojiGrid(props: { emojis: string[] | null; empty: string; onPick: (emoji: string) => void }) {
  const { emojis, empty, onPick } = props;
  const colors = useSurfaceColors();
  // With `null` the list is empty but has no text, so 'No matches' does not appear before the
  // first names have arrived. The index serves as key because the items are bare strings, and two
  // equal ones would clash.
  return (
    <FlatList
      data={emojis ?? []}
      keyExtractor={(_, index) => String(index)}
      numColumns={COLUMNS}
      initialNumToRender={12}
      keyboardShouldPersistTaps="handled"
      style={styles.grid}
      contentContainerStyle={styles.gridContent}
      ListEmptyComponent={
        emojis ? <Text style={[styles.empty, { color: colors.muted }]}>{empty}</Text> : undefined
      }
      renderItem={({ item }) => (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={item}
          onPress={() => onPick(item)}
          style={({ pressed }) => [styles.cell, pressed && { backgroundColor: colors.tint }]}
        >
          <Text style={styles.emoji}>{item}</Text>
        </Pressable>
      )}
    />
  );
}

/**
 * The sheet's fixed height gives the grid's `flex: 1` something to fill. The tab strip must
 * neither grow nor shrink, since a ScrollView would otherwise take part of that height.
 */
const styles = StyleSheet.create({
  sheet: { height: '70%' },
  search: { marginHorizontal: space.l, marginTop: space.xs, marginBottom: space.s },
  tabs: { flexGrow: 0, flexShrink: 0 },
  tabRow: { gap: space.xs, paddingHorizontal: space.l, paddingBottom: space.s },
  tab: { width: 38, height: 38, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  tabIcon: { fontSize: 20, lineHeight: 26 },
  grid: { flex: 1 },
  gridContent: { paddingHorizontal: space.s },
  cell: {
    width: `${100 / COLUMNS}%`,
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.s,
  },
  emoji: { fontSize: 26, lineHeight: 34 },
  empty: { ...type.body, textAlign: 'center', marginTop: space.xxl },
});
