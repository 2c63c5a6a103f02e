/*
 * Lets the person edit three lists: remembered facts, weighted interests and blocked topics. The
 * sections share one pattern: `useLoad` fetches the rows, `AddEntry` takes new text, and
 * `useWrite` stores the change. Removals and weights are shown at once through `change`; new facts
 * and blocks appear after a reload instead. The result of a write goes back to `AddEntry`, which
 * uses it to decide whether to empty its field.
 */
import { useState } from 'react';
import { Inset } from '@/components/settings/page/Inset';
import { Button } from '@/components/ui/Button';
import { Chip, ChipRow } from '@/components/ui/Chip';
import { Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { IconButton } from '@/components/ui/IconButton';
import { Loaded } from '@/components/ui/load/Loaded';
import { useLoad } from '@/components/ui/load/useLoad';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row, Section } from '@/components/ui/Row';
import { TextField, type TextFieldProps } from '@/components/ui/TextField';
import { useSurfaceColors } from '@/lib/look/theme';
import {
  addFact,
  blockTopic,
  deleteFact,
  listBlockedTopics,
  listFacts,
  listTopicPreferences,
  setTopicWeight,
  topicOf,
  unblockTopic,
} from '@/queries/settings/aiMemory';

// What the assistant knows of the person. Each change is stored at once.

const HEAVIEST = 5;
/**
 * Shared by the fields for interests and blocked topics, so both have the same length limit and
 * neither capitalises what is typed.
 */
const TOPIC_FIELD = { autoCapitalize: 'none', maxLength: 60 } as const;

/** A field with its button. It empties once `onAdd` says that the entry is stored. */
function AddEntry(props: {
  about: string;
  field: TextFieldProps;
  /**
   * Also decides the look of the button: "Block" gives the danger kind, "Add" the secondary one.
   */
  action: 'Add' | 'Block';
  /**
   * Gets trimmed, non-empty text. It must resolve to something truthy on success, or the field
   * keeps its text.
   */
  onAdd: (text: string) => Promise<unknown>;
}) {
  const { about, field, action, onAdd } = props;
  const [text, setText] = useState('');
  const add = async () => {
    // Blank input is ignored. The field is emptied only if it still holds what was submitted:
    // someone who sends "tea" and types "tea, black" during the write keeps the longer text.
    if (text.trim() && (await onAdd(text.trim()))) setText((now) => (now === text ? '' : now));
  };
  return (
    <Inset>
      <Words kind="muted">{about}</Words>
      <Line>
        <TextField {...field} value={text} onChangeText={setText} onSubmitEditing={add} style={{ flex: 1 }} />
        <Button label={action} kind={action === 'Block' ? 'danger' : 'secondary'} onPress={add} />
      </Line>
    </Inset>
  );
}

/**
 * Facts can be added and forgotten but not edited. An added fact is drawn from the reloaded list,
 * while a forgotten one leaves the list on screen right away.
 */
export function MemoryFacts({ me }: { me: string }) {
  const { muted } = useSurfaceColors();
  const facts = useLoad(['ai-facts'], () => listFacts(me));
  const { write } = useWrite();
  const withId = useNewId();
  // The fact's id serves as the key of the write, so removals of different facts have different
  // keys.
  const remove = (id: string) =>
    write('Could not save', () => deleteFact(id), {
      key: id,
      // Filters the rows current at that moment, not those of the last render, so removing two
      // facts quickly drops both.
      atOnce: () => facts.change((rows) => rows.filter((row) => row.id !== id)),
    });
  return (
    <Section title="MEMORY FACTS">
      <AddEntry
        about="Things the AI should remember about you across all conversations."
        field={{ placeholder: "e.g. I'm allergic to peanuts", maxLength: 200 }}
        action="Add"
        onAdd={(fact) =>
          write('Could not add', () => withId(fact, (id) => addFact(me, fact, id)), { reload: facts })
        }
      />
      <Loaded load={facts} failure="Could not load what the AI remembers">
        {(rows) =>
          rows.map(({ id, fact }) => (
            <Row
              key={id}
              icon="bulb-outline"
              title={fact}
              actions={
                <IconButton
                  icon="close-circle"
                  label={`Forget: ${fact}`}
                  color={muted}
                  onPress={() => remove(id)}
                />
              }
            />
          ))
        }
      </Loaded>
    </Section>
  );
}

/**
 * The weight is the number between the two buttons. It runs from 1 to `HEAVIEST`, and lowering it
 * below 1 takes the topic off the list.
 */
export function Interests({ me }: { me: string }) {
  const topics = useLoad(['ai-interests'], () => listTopicPreferences(me));
  const { write } = useWrite();

  const add = async (typed: string) => {
    // The typed text goes through `topicOf` first, so that the comparison and the write use the
    // same form of the topic. If it is listed, `true` counts as success and empties the field
    // without a write. Before the list has loaded there is nothing to compare with, and the write
    // goes ahead.
    const topic = topicOf(typed);
    // One that is listed keeps its weight.
    if (topics.data?.some((row) => row.topic === topic)) return true;
    return write('Could not save', () => setTopicWeight(me, topic, 1), {
      // A new topic goes to the top with weight 1, the same weight that is stored. There is no
      // reload, so the two must agree.
      atOnce: () => topics.change((rows) => [{ topic, weight: 1 }, ...rows]),
    });
  };
  const weigh = (topic: string, wanted: number) => {
    // Rounds, then clamps to 0 through 5. From 5 a tap on plus asks for 6 and stays at 5; from
    // 2.4, shown as 2, it asks for 3.4 and stores 3.
    const weight = Math.min(HEAVIEST, Math.max(0, Math.round(wanted)));
    return write('Could not save', () => setTopicWeight(me, topic, weight), {
      key: topic,
      inTurn: true,
      // Mirrors the write on screen. Weight 0 means removal: going from 1 to 0 sends 0 to
      // `setTopicWeight` and filters the row out here.
      atOnce: () =>
        topics.change((rows) =>
          rows.map((row) => (row.topic === topic ? { topic, weight } : row)).filter((row) => row.weight > 0),
        ),
    });
  };

  return (
    <Section title="INTERESTS & PREFERENCES">
      <AddEntry
        about="Topics you want the AI to lean into. Tap +/− to adjust weight."
        field={{ ...TOPIC_FIELD, placeholder: 'e.g. cooking' }}
        action="Add"
        onAdd={add}
      />
      <Loaded load={topics} failure="Could not load your interests">
        {(rows) =>
          rows.map(({ topic, weight }) => (
            <Row
              key={topic}
              title={topic}
              actions={
                <Line gap="m">
                  <IconButton
                    icon="remove-circle-outline"
                    label={`Less ${topic}`}
                    onPress={() => weigh(topic, weight - 1)}
                  />
                  <Words kind="title">{Math.round(weight)}</Words>
                  <IconButton
                    icon="add-circle-outline"
                    label={`More ${topic}`}
                    onPress={() => weigh(topic, weight + 1)}
                  />
                </Line>
              }
            />
          ))
        }
      </Loaded>
    </Section>
  );
}

/**
 * Blocked topics are plain strings, so the text itself is the React key, the write key and what is
 * compared on removal. With an empty list no chip area is drawn, and just the field remains.
 */
export function BlockedTopics({ me }: { me: string }) {
  const topics = useLoad(['ai-blocked-topics'], () => listBlockedTopics(me));
  const { write } = useWrite();
  // Needs no confirmation, as a topic unblocked by mistake can be blocked again with the field
  // above.
  const unblock = (topic: string) =>
    write('Could not save', () => unblockTopic(me, topic), {
      key: topic,
      atOnce: () => topics.change((rows) => rows.filter((other) => other !== topic)),
    });
  return (
    <Section title="BLOCKED TOPICS">
      <AddEntry
        about="Topics the AI should avoid bringing up or suggesting."
        field={{ ...TOPIC_FIELD, placeholder: 'e.g. politics' }}
        action="Block"
        onAdd={(topic) => write('Could not save', () => blockTopic(me, topic), { reload: topics })}
      />
      <Loaded load={topics} failure="Could not load your blocked topics">
        {(rows) =>
          rows.length > 0 && (
            <Inset>
              <ChipRow>
                {rows.map((topic) => (
                  <Chip
                    key={topic}
                    label={`${topic} ✕`}
                    name={`Unblock ${topic}`}
                    onPress={() => unblock(topic)}
                  />
                ))}
              </ChipRow>
            </Inset>
          )
        }
      </Loaded>
    </Section>
  );
}
