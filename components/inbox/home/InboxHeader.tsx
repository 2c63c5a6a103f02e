/*
 * Draws one bar in three forms, picked from two flags in the inbox store: the search field wins,
 * then the archive title, then the main title with its menu and scan buttons. The bar reads those
 * flags itself but changes them only through the callbacks it is given. The search text is the
 * exception, as the field writes it straight to the store, where the list reads it too.
 */
import { type ReactNode, useRef } from 'react';
import { StyleSheet, Text, TextInput, type TextInputInstance, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useInbox, useInboxStore } from '@/components/inbox/open/inboxStore';
import { listAccent } from '@/components/inbox/rows/ChatRow';
import { IconButton } from '@/components/ui/IconButton';
import type { IconName } from '@/lib/look/icons';
import { radius, space, useSurfaceColors, useTheme } from '@/lib/look/theme';

/**
 * Without the status bar: with a top inset of 47 the whole bar is 103 high, and the padding keeps
 * the buttons below the inset.
 */
const BAR_HEIGHT = 56;

/**
 * onMenu and onMenuHold belong to the same button, for a tap and a long press.
 */
interface InboxHeaderProps {
  onMenu: () => void;
  onMenuHold: () => void;
  onSearch: () => void;
  onCloseSearch: () => void;
  onLeaveArchive: () => void;
  onScan: () => void;
  /** Stands before the title of the main list. */
  stack?: ReactNode;
}

/** The top bar of the list of chats: its title, or the search field. */
export function InboxHeader(props: InboxHeaderProps) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  // Can be true together with `searching`. The field then covers the archive title, and its
  // placeholder says that archived chats are searched.
  const archived = useInbox((inbox) => inbox.archived);
  const searching = useInbox((inbox) => inbox.searching);
  // The hairline is drawn only in these two forms; the main list has its tabs below the header.
  const plain = searching || archived;
  return (
    <View
      style={[
        styles.bar,
        { height: BAR_HEIGHT + insets.top, paddingTop: insets.top, backgroundColor: theme.surface },
        plain && { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: theme.divider },
      ]}
    >
      {searching ? (
        <SearchBar onClose={props.onCloseSearch} placeholder={`Search ${archived ? 'archived ' : ''}chats`} />
      ) : archived ? (
        <>
          <HeaderButton icon="arrow-back" label="Back to chats" onPress={props.onLeaveArchive} />
          <Title text="Archived chats" color={theme.text} />
          <HeaderButton icon="search" label="Search chats" onPress={props.onSearch} />
        </>
      ) : (
        <>
          <HeaderButton
            icon="menu"
            label="Menu"
            hint="Hold for inbox options"
            onPress={props.onMenu}
            onLongPress={props.onMenuHold}
          />
          {props.stack}
          <Title text="Vantiro" color={listAccent(theme).accentText} />
          <HeaderButton icon="search" label="Search chats" onPress={props.onSearch} />
          <HeaderButton icon="qr-code-outline" label="Scan a QR code" onPress={props.onScan} />
        </>
      )}
    </View>
  );
}

/**
 * Takes all the width that is left, which pushes the buttons after it to the end of the bar. A
 * long text is cut to one line.
 */
function Title({ text, color }: { text: string; color: string }) {
  return (
    <Text accessibilityRole="header" numberOfLines={1} style={[styles.title, { color }]}>
      {text}
    </Text>
  );
}

/**
 * The store holds the text, not the field: each change goes to `query` and comes back as `value`.
 * Escape on a keyboard closes the search like the back arrow.
 */
function SearchBar({ onClose, placeholder }: { onClose: () => void; placeholder: string }) {
  const colors = useSurfaceColors();
  const inbox = useInboxStore();
  // Not trimmed here, so a single space already brings up the clear button, although ListTop
  // counts it as no search.
  const query = useInbox((state) => state.query);
  const field = useRef<TextInputInstance>(null);
  return (
    <>
      <HeaderButton icon="arrow-back" label="Close search" onPress={onClose} />
      <TextInput
        ref={field}
        autoFocus
        value={query}
        onChangeText={(text) => inbox.setState({ query: text })}
        onKeyPress={({ nativeEvent }) => nativeEvent.key === 'Escape' && onClose()}
        placeholder={placeholder}
        placeholderTextColor={colors.muted}
        selectionColor={colors.accent}
        accessibilityLabel="Search chats"
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="search"
        style={[styles.field, { color: colors.text }]}
      />
      {query !== '' && (
        <HeaderButton
          icon="close-circle"
          label="Clear search"
          onPress={() => {
            // Empties the text but leaves `searching` on, unlike onClose, which ends the search.
            inbox.setState({ query: '' });
            // The tap on the button may have taken the focus from the field; this lets the user
            // type on at once.
            field.current?.focus();
          }}
        />
      )}
    </>
  );
}

/**
 * The props are spread first, so the fixed size, colour and style apply to all buttons of the bar.
 */
function HeaderButton(props: {
  icon: IconName;
  label: string;
  hint?: string;
  onPress: () => void;
  onLongPress?: () => void;
}) {
  const theme = useTheme();
  return <IconButton {...props} size={24} color={theme.text} style={styles.button} />;
}

/**
 * `minWidth: 0` lets the field shrink below the width of its content in a browser, so the buttons
 * beside it keep their place.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: space.s, gap: space.xs, zIndex: 2 },
  title: { flex: 1, fontSize: 20, fontWeight: '700', marginLeft: space.xs },
  button: {
    width: 44,
    height: 44,
    borderRadius: radius.full,
    alignItems: 'center',
    justifyContent: 'center',
  },
  field: { flex: 1, minWidth: 0, height: 44, fontSize: 17, outlineStyle: 'solid', outlineWidth: 0 },
});
