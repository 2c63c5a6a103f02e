/*
 * Shows a search field with a match counter and buttons to step through the matches. The text, the
 * chosen match and whether the search is open live in the chat store, so other parts of the chat
 * can follow them. Typing writes the text there, `searchMatches` derives the matches from that
 * state, and `stepSearch` moves the index.
 */
import { StyleSheet, Text, TextInput, View } from 'react-native';
import { useChat, useChatStore } from '@/components/chat/open/chatStore';
import { IconButton } from '@/components/ui/IconButton';
import type { IconName } from '@/lib/look/icons';
import { radius, space, type, useTheme } from '@/lib/look/theme';
import { useBackLayer } from '@/lib/navigation/backLayers';
import { closeSearch, searchMatches, stepSearch } from './chatSearch';

/** Finds texts among the loaded messages. */
export function ChatSearchBar() {
  // The bar is a component of its own so that it mounts anew at each opening: the field takes the
  // focus again, and while closed no matches are looked for.
  const isOpen = useChat((state) => state.searchOpen);
  return isOpen ? <SearchBar /> : null;
}

function SearchBar() {
  const chat = useChatStore();
  const theme = useTheme();
  const text = useChat((state) => state.searchText);
  // Selecting the length instead of the list gives a plain number, so the bar redraws when the
  // count changes and not for each newly built array.
  const count = useChat((state) => searchMatches(state).length);
  const position = useChat((state) => state.searchIndex) + 1;
  // The back layer can be on throughout, because the bar is mounted just while the search is open.
  useBackLayer(true, () => closeSearch(chat));
  // New text and index 0 are set in one step, so the old index is not applied to the new matches.
  // The counter is capped as well: at index 4 with 3 matches left it reads "3 / 3", not "5 / 3".
  // `submitBehavior` keeps the keyboard up, so Enter can be pressed again for the next match.
  return (
    <View style={[styles.bar, { backgroundColor: theme.surface, borderBottomColor: theme.divider }]}>
      <TextInput
        autoFocus
        value={text}
        onChangeText={(searchText) => chat.setState({ searchText, searchIndex: 0 })}
        onSubmitEditing={() => stepSearch(chat, 1)}
        submitBehavior="submit"
        placeholder="Search in chat…"
        placeholderTextColor={theme.textMuted}
        returnKeyType="search"
        accessibilityLabel="Search in chat"
        style={[styles.field, { color: theme.text, backgroundColor: theme.surfaceMuted }]}
      />
      {!!text.trim() && (
        <Text accessibilityLiveRegion="polite" style={[type.small, { color: theme.textMuted }]}>
          {count ? `${Math.min(position, count)} / ${count}` : 'No results'}
        </Text>
      )}
      <Step icon="chevron-up" label="Older match" disabled={!count} onPress={() => stepSearch(chat, -1)} />
      <Step icon="chevron-down" label="Newer match" disabled={!count} onPress={() => stepSearch(chat, 1)} />
      <Step icon="close" label="Close search" onPress={() => closeSearch(chat)} />
    </View>
  );
}

/**
 * The close button passes no `disabled`, so it works without matches too.
 */
function Step(props: { icon: IconName; label: string; disabled?: boolean; onPress: () => void }) {
  const { text } = useTheme();
  return (
    <IconButton
      icon={props.icon}
      label={props.label}
      color={text}
      disabled={props.disabled}
      onPress={props.onPress}
      style={styles.step}
    />
  );
}

/**
 * `minWidth: 0` lets the field get narrower than its content on the web, and the outline of width
 * 0 removes the browser's focus ring.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.m,
    paddingVertical: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  field: {
    ...type.body,
    flex: 1,
    minWidth: 0,
    minHeight: 38,
    borderRadius: radius.m,
    paddingHorizontal: space.m,
    paddingVertical: 0,
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  step: { width: 30, height: 36, alignItems: 'center', justifyContent: 'center' },
});
