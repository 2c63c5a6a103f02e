/*
 * Lists who reacted to a message, with one tab for all reactions and one for each kind. Tabs,
 * counts and rows are worked out from `reactions` at each render, so they follow changes while the
 * sheet is open; the people behind the ids are loaded separately and joined to the rows by
 * `user_id`. The state holds only the chosen tab and the emoji saved last. A custom reaction of
 * somebody else can be saved from its row, which goes through `save` and comes back to the rows as
 * `isSaved`.
 */
import { useState } from 'react';
import { FlatList, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { reactionGroups } from '@/components/message/reactions/reactionGroups';
import { Avatar } from '@/components/ui/Avatar';
import { useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Sheet } from '@/components/ui/Sheet';
import { touch } from '@/lib/look/a11y';
import { radius, space, type, useSurfaceColors } from '@/lib/look/theme';
import { usePrefs } from '@/lib/settings/prefs';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import type { ReactionRow } from '@/queries/message/reactions';
import { getUsersByIds, type UserBrief } from '@/queries/people/people';
import { isCustomReaction, saveOthersReaction, spokenReaction } from '@/services/message/customReactions';
import { ReactionGlyph } from './ReactionGlyph';

type Reaction = Pick<ReactionRow, 'emoji' | 'user_id'>;

/** Who reacted to a message, and how. */
export function ReactionDetailsModal(props: {
  visible: boolean;
  onClose: () => void;
  reactions: readonly Reaction[];
}) {
  const { visible, onClose, reactions } = props;
  const colors = useSurfaceColors();
  const me = useMyUserId();
  const { write } = useWrite();
  // Null stands for the tab with all reactions.
  const [chosen, setChosen] = useState<string | null>(null);
  // The emoji itself is kept, not a row, so all rows with the same emoji show as saved.
  const [saved, setSaved] = useState<string | null>(null);

  // Somebody who reacted with several emojis has several rows but is asked for once.
  const ids = [...new Set(reactions.map(({ user_id }) => user_id))];
  // The ids are part of the key, so that a new person among the reactions belongs to a different
  // load. Until the people are there, rows are drawn without a person.
  const people = useLoad(['reactors', ids], () => getUsersByIds(ids), {
    enabled: visible,
    keepShown: true,
  }).data;

  // Only the emoji and the count of each group are used here, so it doesn't matter whose reactions
  // they are.
  const groups = reactionGroups(reactions, '');
  // The last reaction of its kind may be taken back while its tab is open.
  const tab = groups.some(({ emoji }) => emoji === chosen) ? chosen : null;
  // `chosen` itself isn't reset when its kind is gone, so its tab opens again if the reaction
  // returns. The same person can stand in several of these rows, which is why their keys join user
  // and emoji.
  const rows = tab ? reactions.filter(({ emoji }) => emoji === tab) : reactions;

  // The mark is set only after `write` gave a truthy result, so a failed save leaves the button
  // usable. Without a user id nothing is written.
  const save = async (emoji: string) => {
    if (me && (await write('Could not save', () => saveOthersReaction(me, emoji)))) setSaved(emoji);
  };

  return (
    <Sheet visible={visible} onClose={onClose}>
      <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
        Reactions
      </Text>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.tabs}
        contentContainerStyle={styles.tabsContent}
        accessibilityRole="tablist"
      >
        <Tab isOn={!tab} label={`All ${reactions.length}`} onPress={() => setChosen(null)}>
          <Text style={[styles.tabText, { color: colors.text }]}>{`All ${reactions.length}`}</Text>
        </Tab>
        {groups.map(({ emoji, count }) => (
          <Tab
            key={emoji}
            isOn={tab === emoji}
            label={`${spokenReaction(emoji)} ${count}`}
            onPress={() => setChosen(emoji)}
          >
            <ReactionGlyph emoji={emoji} size={18} />
            <Text style={[styles.tabText, { color: colors.text }]}>{count}</Text>
          </Tab>
        ))}
      </ScrollView>
      <FlatList
        data={rows}
        keyExtractor={({ user_id, emoji }) => `${user_id} ${emoji}`}
        style={styles.list}
        ListEmptyComponent={
          <Text style={[styles.empty, { color: colors.muted }]}>No one has reacted yet.</Text>
        }
        renderItem={({ item }) => (
          <Reactor
            reaction={item}
            person={people?.[item.user_id]}
            isSaved={saved === item.emoji}
            onSave={me && me !== item.user_id ? save : undefined}
          />
        )}
      />
    </Sheet>
  );
}

/**
 * One tab of the row on top. The label is spoken in place of the children, which may be just a
 * glyph and a bare number; `isOn` sets both the colour and what a screen reader hears as selected.
 */
function Tab(props: { isOn: boolean; label: string; onPress: () => void; children: React.ReactNode }) {
  const colors = useSurfaceColors();
  return (
    <Pressable
      onPress={props.onPress}
      accessibilityRole="tab"
      accessibilityLabel={props.label}
      aria-selected={props.isOn}
      style={[styles.tab, { backgroundColor: props.isOn ? colors.tint : colors.field }]}
    >
      {props.children}
    </Pressable>
  );
}

/**
 * One person with one reaction. The button to save needs three things: an `onSave`, custom
 * reactions not turned off, and an emoji that is a custom one. Once saved it stays visible but
 * disabled, with the text changed.
 */
function Reactor(props: {
  reaction: Reaction;
  /**
   * Missing while the people are loading, or when the load brought nobody for this id.
   */
  person?: UserBrief;
  isSaved: boolean;
  /**
   * Left out for one's own reactions and while the user's id isn't known.
   */
  onSave?: (emoji: string) => void;
}) {
  const { reaction, person, isSaved, onSave } = props;
  const colors = useSurfaceColors();
  // Only an explicit false hides the button; a preference that isn't set counts as on.
  const customOn = usePrefs().custom_reactions_enabled !== false;
  // The fallback also goes to the avatar, so picture and text agree on the name.
  const name = personName(person, 'Unknown');
  return (
    <View style={styles.row}>
      <Avatar url={person?.avatar_url} name={name} size={36} />
      <Text style={[styles.name, { color: colors.text }]} numberOfLines={1}>
        {name}
      </Text>
      {onSave && customOn && isCustomReaction(reaction.emoji) && (
        <Pressable
          onPress={() => onSave(reaction.emoji)}
          disabled={isSaved}
          hitSlop={touch(8)}
          accessibilityRole="button"
          accessibilityLabel="Save this reaction to your custom reactions"
        >
          <Text style={[styles.save, { color: isSaved ? colors.muted : colors.accent }]}>
            {isSaved ? 'Saved' : 'Save'}
          </Text>
        </Pressable>
      )}
      <ReactionGlyph emoji={reaction.emoji} size={20} />
    </View>
  );
}

/**
 * `flexGrow: 0` keeps tabs and list from taking more height than their content needs. The list
 * grows up to 320 and scrolls beyond that.
 */
const styles = StyleSheet.create({
  title: { ...type.title, fontWeight: '700', paddingHorizontal: space.l, marginBottom: space.m },
  tabs: { flexGrow: 0, marginBottom: space.s },
  tabsContent: { gap: space.s, paddingHorizontal: space.l },
  tab: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 36,
    borderRadius: radius.full,
    paddingHorizontal: space.m,
  },
  tabText: { ...type.small, fontWeight: '600' },
  list: { flexGrow: 0, maxHeight: 320 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
  },
  name: { ...type.body, flex: 1, fontWeight: '500' },
  save: { ...type.small, fontWeight: '700' },
  empty: { ...type.body, textAlign: 'center', padding: space.xl },
});
