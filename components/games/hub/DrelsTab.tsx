import { router } from 'expo-router';
import { Emblem } from '@/components/games/Emblem';
import { drelBadge, drelLine } from '@/components/games/words';
import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/display/Card';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useSettled } from '@/components/ui/load/useSettled';
import { Row } from '@/components/ui/Row';
import { SearchBox } from '@/components/ui/TextField';
import { type GameDrel, listDrels } from '@/queries/games/drels';

export function DrelsTab(props: {
  myDrels: GameDrel[];
  typed: string;
  onType: (typed: string) => void;
  onCreate: () => void;
}) {
  const { myDrels, typed, onType, onCreate } = props;
  // The search box shows `typed` at once, while the query follows the settled text. Trimming first
  // means that a trailing space does not make a new search.
  const text = useSettled(typed.trim());
  // The text is part of the key, so each search has its own entry. The first two parts must stay
  // as they are: the screen's refresh reloads by `['games', 'search']`.
  const found = useLoad(['games', 'search', text], () => listDrels(text), { keepShown: true });

  return (
    <>
      <SectionLabel style={{ marginTop: 0 }}>YOUR DRELS</SectionLabel>
      {myDrels.map(drelRow)}
      {!myDrels.length && (
        <Card footer={<Button label="Create a drel" small onPress={onCreate} />}>
          <Words tone="muted">You're not in a drel yet. Join one below or start your own.</Words>
        </Card>
      )}
      <SectionLabel>FIND A DREL</SectionLabel>
      <SearchBox placeholder="Search by name or tag" maxLength={40} value={typed} onChangeText={onType} />
      <Loaded load={found} failure="Could not load drels">
        {(drels) => {
          // With drels 1, 2 and 3 found and 2 among mine, 1 and 3 remain.
          const others = drels.filter(({ id }) => !myDrels.some((mine) => mine.id === id));
          if (others.length) return others.map(drelRow);
          return (
            <Words tone="muted" center>
              {text ? 'No drels match.' : 'No other drels yet.'}
            </Words>
          );
        }}
      </Loaded>
    </>
  );
}

/**
 * Passed straight to `map`, so the key has to sit on the card here. It can stand below the
 * component because it is first read at render time, after the module has run.
 */
const drelRow = (drel: GameDrel) => (
  <Card key={drel.id} padded={false}>
    <Row
      title={drel.name}
      subtitle={drelLine(drel, drel.member_count)}
      oneLine
      leading={<Emblem text={drelBadge(drel)} />}
      onPress={() => router.push(`/games/drel/${drel.id}`)}
    />
  </Card>
);
