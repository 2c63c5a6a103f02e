import { Stack } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { EmptyState } from '@/components/ui/EmptyState';
import { LoadView } from '@/components/ui/LoadView';
import { Screen } from '@/components/ui/Screen';
import { useLatest } from '@/lib/async/latest';
import { space } from '@/lib/look/theme';
import { AboutPerson } from './AboutPerson';
import { loadPerson, nameOfPerson, type Person } from './loadPerson';
import { PersonActions } from './PersonActions';
import { PersonHero } from './PersonHero';
import { PersonRows } from './PersonRows';

export type ChangePerson = (patch: Partial<Person>) => void;

/** Who somebody is, and what I can do with them. */
export function UserProfileScreen({ id }: { id: string }) {
  const requests = useLatest();
  const [person, setPerson] = useState<Person | 'gone' | null | undefined>();

  const load = useCallback(async () => {
    const isLatest = requests.start();
    setPerson(undefined);
    const found = await loadPerson(id).catch(() => null);
    if (isLatest()) setPerson(found);
  }, [id, requests]);
  useEffect(() => {
    load();
  }, [load]);

  const change: ChangePerson = (patch) =>
    setPerson((now) => (now && now !== 'gone' ? { ...now, ...patch } : now));

  return (
    <Screen>
      <Stack.Screen options={{ title: person && person !== 'gone' ? nameOfPerson(person) : 'Profile' }} />
      <LoadView value={person} failure="Could not load this profile" onRetry={load}>
        {(found) =>
          found === 'gone' ? (
            <EmptyState
              icon="lock-closed-outline"
              title="Profile not available"
              body="This person only shows their profile to their contacts, or the account no longer exists."
            />
          ) : (
            <ScrollView contentContainerStyle={styles.page}>
              <PersonHero person={found} />
              <PersonActions person={found} change={change} />
              <AboutPerson person={found} />
              {!found.isMe && <PersonRows person={found} change={change} />}
            </ScrollView>
          )
        }
      </LoadView>
    </Screen>
  );
}

const styles = StyleSheet.create({ page: { paddingBottom: space.xxl } });
