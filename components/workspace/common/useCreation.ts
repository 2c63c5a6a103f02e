import { type Href, router } from 'expo-router';
import { useState } from 'react';
import { useNewId } from '@/components/ui/load/useNewId';
import { useWrite } from '@/components/ui/load/useWrite';

interface Creation<Draft> {
  blank: Draft;
  /** "Could not create the form" */
  failure: string;
  create: (draft: Draft, id: string) => Promise<{ id: string }>;
  pathOf: (id: string) => Href;
}

/** Makes a new thing for a list, and opens it. What was typed stays until that has worked, also in a closed sheet. */
export function useCreation<Draft>({ blank, failure, create, pathOf }: Creation<Draft>) {
  const { write, busy } = useWrite();
  const withId = useNewId();
  const [visible, setVisible] = useState(false);
  const [value, onChange] = useState(blank);

  async function onSave() {
    const done = await write(failure, () => withId(value, (id) => create(value, id)));
    if (!done) return;
    setVisible(false);
    onChange(blank);
    router.push(pathOf(done.value.id));
  }

  return {
    add: () => setVisible(true),
    sheet: { visible, value, onChange, busy, onSave, onClose: () => setVisible(false) },
  };
}
