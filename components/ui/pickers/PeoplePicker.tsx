import { Fragment, type ReactNode, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { Button } from '@/components/ui/Button';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { SheetBody } from '@/components/ui/FormSheet';
import { Waiting } from '@/components/ui/load/Loaded';
import { useWrite } from '@/components/ui/load/useWrite';
import { Sheet } from '@/components/ui/Sheet';
import { SearchBox } from '@/components/ui/TextField';
import { space } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import { useMyUserId } from '@/lib/user/session';
import type { UserBrief } from '@/queries/people/people';
import { useChatPartners } from './myChats';
import { PersonRow } from './PersonRow';
import { usePeopleSearch } from './usePeopleSearch';

const PAUSE_MS = 250;
const MOST_SHOWN = 50;

interface SearchWords {
  placeholder?: string;
  /** For a search without results. */
  nobody?: (query: string) => string;
}

/** For picking company; where something is shared or assigned, the picker's own words say how to search. */
export const COMPANY_WORDS: SearchWords = { placeholder: 'Search people', nobody: () => 'No one found.' };

interface PeoplePickerProps {
  title?: string;
  onClose: () => void;
  /** For one person: called at the tap. */
  onPick?: (person: UserBrief) => unknown;
  /** For several: called by the button, with them in the order chosen. */
  onConfirm?: (people: UserBrief[]) => unknown;
  confirmLabel?: string;
  /** Who is in already: they show as "Added" and can't be chosen. */
  excludeIds?: readonly string[];
  /** Shown to somebody who has no chats to choose from. */
  hint?: string;
  words?: SearchWords;
}

/** Picks people from one's chats, or by a search over everybody. Its owner closes it. */
export function PeoplePicker({ visible, ...picker }: PeoplePickerProps & { visible: boolean }) {
  return (
    <Sheet visible={visible} onClose={picker.onClose} style={styles.sheet}>
      <Choosing {...picker} />
    </Sheet>
  );
}

function Choosing(props: PeoplePickerProps) {
  const {
    title = 'Add a person',
    onClose,
    onPick,
    onConfirm,
    confirmLabel = 'Add',
    excludeIds,
    hint,
  } = props;
  const [chosen, setChosen] = useState<UserBrief[]>([]);
  const { write, busy } = useWrite();
  const isChosen = (person: UserBrief) => chosen.some(({ id }) => id === person.id);
  const hand = (over: () => unknown) => write('Something went wrong', async () => void (await over()));
  const press = (person: UserBrief) => {
    if (!onConfirm) return hand(() => onPick?.(person));
    setChosen(isChosen(person) ? chosen.filter(({ id }) => id !== person.id) : [...chosen, person]);
  };
  const footer = onConfirm && (
    <Button
      label={chosen.length ? `${confirmLabel} (${chosen.length})` : confirmLabel}
      disabled={!chosen.length}
      busy={busy}
      busyLabel="Please wait…"
      onPress={() => hand(() => onConfirm(chosen))}
    />
  );
  return (
    <SheetBody title={title} onClose={onClose} footer={footer} scroll={false} padded={false}>
      <PeopleList
        {...props.words}
        hint={hint}
        row={(person) => (
          <PersonRow
            person={person}
            picked={onConfirm && isChosen(person)}
            note={excludeIds?.includes(person.id) ? 'Added' : undefined}
            label={onConfirm ? undefined : `Pick ${personName(person, 'Member')}`}
            onPress={() => press(person)}
          />
        )}
      />
    </SheetBody>
  );
}

/** A search over everybody, above the people one chats with. Never oneself. */
export function PeopleList(props: SearchWords & { row: (person: UserBrief) => ReactNode; hint?: string }) {
  const { row, hint = 'Search for someone by name or username.', nobody = () => 'Nobody found.' } = props;
  const { text, search, isSearch, found, people, searching } = usePeopleSearch(PAUSE_MS, useMyUserId());
  const partners = useChatPartners();
  const shown = isSearch ? people : (partners.data ?? []);

  const nothing = () => {
    if (searching) return null;
    if (isSearch && found.error) return <Waiting load={found} failure="Could not search" />;
    if (!isSearch && !partners.data) return <Waiting load={partners} failure="Could not load your chats" />;
    return (
      <Words tone="muted" center style={styles.nothing}>
        {isSearch ? nobody(text.trim()) : text.trim() ? 'Type at least 2 letters.' : hint}
      </Words>
    );
  };

  return (
    <>
      <SearchBox
        placeholder={props.placeholder ?? 'Search by name or username'}
        value={text}
        onChangeText={search}
        style={styles.inset}
      />
      <ScrollView keyboardShouldPersistTaps="handled">
        {(searching || shown.length > 0) && (
          <SectionLabel style={styles.inset}>
            {searching ? 'Searching…' : isSearch ? 'Search results' : 'People you chat with'}
          </SectionLabel>
        )}
        {shown.slice(0, MOST_SHOWN).map((person) => (
          <Fragment key={person.id}>{row(person)}</Fragment>
        ))}
        {!shown.length && nothing()}
      </ScrollView>
    </>
  );
}

const styles = StyleSheet.create({
  // Of one height, so that the search stays in its place while the list changes.
  sheet: { height: 620 },
  inset: { marginHorizontal: space.l },
  nothing: { padding: space.xxl },
});
