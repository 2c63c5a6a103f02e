import { Fragment, type ReactNode, useRef } from 'react';
import { Sheet } from '@/components/ui/Sheet';

/** A sheet that is open while there is something to edit. Its form begins afresh at each opening. */
export function EditorSheet<Subject>(props: {
  subject: Subject | null;
  onClose: () => void;
  children: (subject: Subject) => ReactNode;
}) {
  const { subject, onClose, children } = props;
  // The sheet keeps its content while it slides away, and may be opened again meanwhile.
  const opening = useRef({ subject, count: 0 });
  if (opening.current.subject !== subject) opening.current = { subject, count: opening.current.count + 1 };
  return (
    <Sheet visible={subject !== null} onClose={onClose}>
      {subject !== null && <Fragment key={opening.current.count}>{children(subject)}</Fragment>}
    </Sheet>
  );
}
