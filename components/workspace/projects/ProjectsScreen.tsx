/*
 * Lists the projects as cards and creates new ones in a sheet. One load feeds the list, and a
 * card's press pushes the path of that project's board. The add button in the header and the
 * action of the empty list both call the same `add` from useCreation, whose `sheet` carries the
 * value and handlers that NameSheet is spread with. The colour swatches read and write that same
 * value, so the name, description and colour travel together to createProject.
 */
import { router } from 'expo-router';
import { Words } from '@/components/ui/display/Words';
import { LoadedList } from '@/components/ui/load/LoadedList';
import { useLoad } from '@/components/ui/load/useLoad';
import { Screen } from '@/components/ui/Screen';
import { Swatches } from '@/components/ui/Swatches';
import { AddHeader } from '@/components/workspace/common/AddHeader';
import { ListCard } from '@/components/workspace/common/ListCard';
import { NameSheet, UNNAMED } from '@/components/workspace/common/NameSheet';
import { useCreation } from '@/components/workspace/common/useCreation';
import { countOf } from '@/lib/text/amounts';
import { useMyUserId } from '@/lib/user/session';
import { createProject, listMyProjects, type ProjectRow } from '@/queries/workspace/projects';
import { colorOf, PROJECT_COLORS } from './board';

/**
 * Holds no handler, because `add` exists only inside the component; it is joined as onAction at
 * render.
 */
const NO_PROJECTS = {
  icon: 'albums-outline',
  title: 'No projects yet',
  body: 'Make a board for a plan, invite people, and move tasks along as you work.',
  action: 'New project',
} as const;

/**
 * Starts on the first palette colour, the one that colorOf also falls back to for a project
 * without a colour. The cast widens the literal type to string, so that another swatch can replace
 * it.
 */
const NEW_PROJECT = { ...UNNAMED, color: PROJECT_COLORS[0] as string };

/** The projects that I belong to. */
export function ProjectsScreen() {
  const me = useMyUserId();
  const projects = useLoad(['projects'], listMyProjects);
  const { add, sheet } = useCreation({
    blank: NEW_PROJECT,
    failure: 'Could not create the project',
    create: createProject,
    // Must stay the same path as the one a card pushes, so that a new project and a listed one
    // open at one address.
    pathOf: (id) => `/projects/${id}`,
  });

  // An empty or null description becomes `false` through `!!`, so no bare string lands among the
  // card's children. The last part of the caption compares the owner with me: my own project ends
  // after the member count, another's adds "shared with you".
  const row = (project: ProjectRow & { openCount: number; memberCount: number }) => (
    <ListCard
      icon="albums"
      color={colorOf(project)}
      title={project.name}
      onPress={() => router.push(`/projects/${project.id}`)}
    >
      {!!project.description && (
        <Words kind="muted" numberOfLines={2}>
          {project.description}
        </Words>
      )}
      <Words kind="caption">
        {`${countOf(project.openCount, 'open task')} · ${countOf(project.memberCount, 'member')}${project.owner_id === me ? '' : ' · shared with you'}`}
      </Words>
    </ListCard>
  );
  return (
    <Screen>
      <AddHeader title="Projects" label="New project" onAdd={add} />
      <LoadedList
        spaced
        load={projects}
        failure="Could not load projects"
        empty={{ ...NO_PROJECTS, onAction: add }}
        row={row}
      />
      <NameSheet
        {...sheet}
        title="New project"
        name={{ placeholder: 'Project name', maxLength: 80, autoFocus: true }}
        description={{ placeholder: 'What is it about? (optional)', maxLength: 500 }}
        saveLabel="Create project"
      >
        <Swatches
          label="Colour"
          colors={PROJECT_COLORS}
          value={sheet.value.color}
          onChange={(color) => sheet.onChange({ ...sheet.value, color })}
        />
        <Words kind="muted">Starts with To do, In progress and Done columns. You can change them.</Words>
      </NameSheet>
    </Screen>
  );
}
