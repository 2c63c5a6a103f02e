import Ionicons from '@expo/vector-icons/Ionicons';
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { FlatList, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { PersonRow } from '@/components/newchat/PersonRow';
import { nameOf, usePeopleSearch } from '@/components/newchat/usePeopleSearch';
import { Button } from '@/components/ui/Button';
import { EmptyState } from '@/components/ui/EmptyState';
import { Screen } from '@/components/ui/Screen';
import { TextField } from '@/components/ui/TextField';
import { showAlert } from '@/lib/alerts';
import { getCurrentUser, peekMyUserId } from '@/lib/session';
import { radius, space, useTheme } from '@/lib/theme';
import { createGroup } from '@/queries/conversations';
import type { UserBrief } from '@/queries/people';

/** The creator counts too. */
const MOST_MEMBERS = 1000;

export default function NewGroupScreen() {
  const router = useRouter();
  const theme = useTheme();
  const { text, search, people, foundNobody } = usePeopleSearch();
  const [name, setName] = useState('');
  const [members, setMembers] = useState<UserBrief[]>([]);
  const [creating, setCreating] = useState(false);
  const me = peekMyUserId();

  const toggle = (person: UserBrief) =>
    setMembers((held) =>
      held.some(({ id }) => id === person.id) ? held.filter(({ id }) => id !== person.id) : [...held, person],
    );

  const handleCreate = async () => {
    const title = name.trim();
    if (!title) return showAlert('Name required', 'Give your group a name.');
    if (!members.length) return showAlert('Add members', 'Add at least one person to the group.');
    if (members.length + 1 > MOST_MEMBERS)
      return showAlert('Group too large', `A group can have up to ${MOST_MEMBERS} members.`);
    const { data: current } = await getCurrentUser();
    if (!current.user || creating) return;
    setCreating(true);
    const { data, error } = await createGroup(
      current.user.id,
      title,
      members.map(({ id }) => id),
    );
    setCreating(false);
    if (error || !data) return showAlert('Error', error?.message || 'Could not create group');
    router.replace({
      pathname: '/(app)/chat/[id]',
      params: { id: data.id, title, convType: 'group' },
    } as never);
  };

  const count = `${members.length} member${members.length === 1 ? '' : 's'}`;
  return (
    <Screen>
      <View style={styles.fields}>
        <TextField value={name} onChangeText={setName} placeholder="Group name" autoFocus />
        {members.length > 0 && (
          <ScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.chips}>
            {members.map((person) => (
              <Pressable
                key={person.id}
                onPress={() => toggle(person)}
                accessibilityRole="button"
                accessibilityLabel={`Remove ${nameOf(person)}`}
                style={[styles.chip, { backgroundColor: theme.purpleTint }]}
              >
                <Text style={[styles.chipText, { color: theme.text }]}>{nameOf(person)}</Text>
                <Ionicons name="close" size={14} color={theme.textMuted} />
              </Pressable>
            ))}
          </ScrollView>
        )}
        <TextField
          icon="search"
          value={text}
          onChangeText={search}
          placeholder="Search people to add…"
          autoCapitalize="none"
          autoCorrect={false}
          clearable
        />
      </View>
      <FlatList
        style={styles.list}
        data={people.filter(({ id }) => id !== me)}
        keyExtractor={(person) => person.id}
        keyboardShouldPersistTaps="handled"
        renderItem={({ item }) => (
          <PersonRow
            person={item}
            picked={members.some(({ id }) => id === item.id)}
            onPress={() => toggle(item)}
          />
        )}
        ListEmptyComponent={
          foundNobody ? <EmptyState icon="search-outline" title="No users found" /> : undefined
        }
      />
      <Button
        label={creating ? 'Creating…' : `Create group · ${count}`}
        disabled={creating || !name.trim() || !members.length}
        onPress={handleCreate}
        style={styles.create}
      />
    </Screen>
  );
}

const styles = StyleSheet.create({
  fields: { padding: space.l, gap: space.m },
  chips: { flexGrow: 0 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    borderRadius: radius.full,
    paddingHorizontal: space.m,
    paddingVertical: 6,
    marginRight: space.s,
  },
  chipText: { fontSize: 14, fontWeight: '600' },
  list: { flex: 1 },
  create: { margin: space.l },
});
