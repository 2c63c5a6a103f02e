/*
 * Shows a household in two tabs, its members and their care tasks, where each can be added or
 * removed and a task marked as done. Both lists come from one load, held by `HouseholdScreen` and
 * shared with the tabs and sheets, so a write that reloads it refreshes tasks and the names they
 * show together. The button in the header and the one in an empty list set the same `adding` flag,
 * and the open tab decides which sheet that brings up.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Line } from '@/components/ui/display/layout';
import { Tabs } from '@/components/ui/display/Tabs';
import { IconButton } from '@/components/ui/IconButton';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { ToolHeader } from '@/components/ui/load/ToolPage';
import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { Row } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { confirmDestructive } from '@/lib/feedback/dialogs';
import { radius, useSurfaceColors } from '@/lib/look/theme';
import { dotted } from '@/lib/text/words';
import { formatDateTime, parseDayKey } from '@/lib/time/days';
import { formatCalendarDate } from '@/lib/time/time';
import {
  type CareScheduleRow,
  deactivateCareSchedule,
  type HouseholdMemberRow,
  listCareSchedules,
  listHousehold,
  markCareDone,
  removeHouseholdMember,
} from '@/queries/everyday/household';
import { nextDue } from './care';
import { CareSheet, MemberSheet } from './HouseholdSheets';

/**
 * Reads both lists at the same time. If either read fails the whole load fails, so tasks are not
 * shown without the members whose names they need.
 */
async function readHousehold() {
  const [members, tasks] = await Promise.all([listHousehold(), listCareSchedules()]);
  return { members, tasks };
}

interface TabProps {
  /**
   * The type follows what `readHousehold` returns, so a list added there is at hand in both tabs.
   */
  household: Load<Awaited<ReturnType<typeof readHousehold>>>;
  onAdd: () => void;
}

/**
 * `as const` keeps the keys as literals, which the `tab` state accepts. A third tab would need its
 * key in that state's type and a branch of its own, since whatever isn't 'care' is drawn as the
 * members.
 */
const TABS = [
  { key: 'members', label: 'Members' },
  { key: 'care', label: 'Care' },
] as const;

const FAILURE = 'Could not load your household';

export function HouseholdScreen() {
  const household = useLoad(['household'], readHousehold);
  const [tab, setTab] = useState<'members' | 'care'>('members');
  const [adding, setAdding] = useState(false);
  const add = () => setAdding(true);
  const close = () => setAdding(false);
  // Picks the list, the header's label and the sheet. As the sheets test it in opposite ways, one
  // `adding` flag can't show both at once.
  const isCare = tab === 'care';

  return (
    <Screen>
      <ToolHeader action={{ icon: 'add', label: isCare ? 'New care task' : 'New member', onPress: add }} />
      <Tabs tabs={TABS} value={tab} onChange={setTab} />
      {isCare ? (
        <CareTasks household={household} onAdd={add} />
      ) : (
        <Members household={household} onAdd={add} />
      )}
      <MemberSheet visible={adding && !isCare} reload={household} onClose={close} />
      <CareSheet
        visible={adding && isCare}
        members={household.data?.members ?? []}
        reload={household}
        onClose={close}
      />
    </Screen>
  );
}

function Members({ household, onAdd }: TabProps) {
  const colors = useSurfaceColors();
  const { write } = useWrite();

  // Nothing is sent without a yes. The reload covers the tasks too, which matters here because
  // those of the removed member go with them.
  async function remove({ id, name }: HouseholdMemberRow) {
    if (await confirmDestructive(`Remove ${name}?`, 'This also removes any care tasks for them.', 'Remove'))
      await write('Could not remove', () => removeHouseholdMember(id), { key: id, reload: household });
  }

  function row(member: HouseholdMemberRow) {
    const { name, relationship, is_pet, birthdate } = member;
    // Without a date from this, the birthday part is skipped and `formatCalendarDate` isn't
    // called. The other part of the subtitle is never blank: with no relationship it says 'Pet' or
    // 'Family'.
    const born = parseDayKey(birthdate);
    return (
      <Row
        leading={
          <View style={[styles.badge, { backgroundColor: is_pet ? colors.warningTint : colors.tint }]}>
            <Ionicons
              name={is_pet ? 'paw' : 'person'}
              size={20}
              color={is_pet ? colors.warning : colors.accent}
            />
          </View>
        }
        title={name}
        subtitle={dotted(
          relationship || (is_pet ? 'Pet' : 'Family'),
          born && `🎂 ${formatCalendarDate(born)}`,
        )}
        actions={
          <IconButton icon="close-circle-outline" label={`Remove ${name}`} onPress={() => remove(member)} />
        }
      />
    );
  }

  return (
    <LoadedList
      load={household}
      rows={({ members }) => members}
      row={row}
      failure={FAILURE}
      empty={{
        icon: 'people-outline',
        title: 'No household members yet',
        body: 'Add family, roommates or pets, then set up care tasks for them.',
        action: 'Add a member',
        onAction: onAdd,
      }}
    />
  );
}

function CareTasks({ household, onAdd }: TabProps) {
  const colors = useSurfaceColors();
  const { write } = useWrite();
  // A task without a member id is for 'Anyone'. An id that matches no loaded member gives '—', so
  // the row can still be drawn.
  const nameOf = (id: string | null) =>
    id ? (household.data?.members.find((member) => member.id === id)?.name ?? '—') : 'Anyone';

  function row({ id, task_name, frequency, subject_member_id, next_due_at }: CareScheduleRow) {
    // A task without a due date is never overdue. The clock is read when the row is drawn: a task
    // due at 9:00 and drawn at 8:59 goes on saying 'next' until something draws it again.
    const isOverdue = !!next_due_at && Date.parse(next_due_at) < Date.now();
    const due = next_due_at && (isOverdue ? 'overdue' : `next ${formatDateTime(next_due_at)}`);
    // Overdue has to be tested first, because such a task has a due date as well and would
    // otherwise get the accent colour. The faint dot is for tasks with no date.
    const dot = isOverdue ? colors.danger : next_due_at ? colors.accent : colors.faint;
    // Shared by both buttons of the row, so marking as done and removing write under the same key,
    // the task's id, and both read the household again.
    const options = { key: id, reload: household };
    // `nextDue` is called when the write runs, not when the row is drawn. It is given the
    // frequency alone, so the old due date has no part in the next one: a task three days late
    // doesn't hand its delay on through this call.
    const done = () => write('Could not save', () => markCareDone(id, nextDue(frequency)), options);
    // Unlike the removal of a member, this runs at once, without a question.
    const remove = () => write('Could not remove', () => deactivateCareSchedule(id), options);
    return (
      <Row
        leading={<View style={[styles.dot, { backgroundColor: dot }]} />}
        title={task_name}
        titleLines={1}
        subtitle={dotted(frequency, `for ${nameOf(subject_member_id)}`, due)}
        actions={
          <Line gap="l">
            <IconButton
              icon="checkmark-done"
              color={colors.accent}
              label={`Mark ${task_name} done`}
              onPress={done}
            />
            <IconButton icon="trash-outline" size={20} label={`Remove ${task_name}`} onPress={remove} />
          </Line>
        }
      />
    );
  }

  return (
    <LoadedList
      load={household}
      rows={({ tasks }) => tasks}
      row={row}
      failure={FAILURE}
      empty={{
        icon: 'medkit-outline',
        title: 'No care tasks yet',
        body: "Track medications, vet visits, school runs — anything recurring you don't want to forget.",
        action: 'Add a care task',
        onAction: onAdd,
      }}
    />
  );
}

const styles = StyleSheet.create({
  badge: { width: 42, height: 42, borderRadius: radius.full, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 10, height: 10, borderRadius: radius.full },
});
