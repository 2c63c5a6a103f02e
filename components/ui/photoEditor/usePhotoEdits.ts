import { useEffect, useRef, useState } from 'react';
import { confirmAction } from '@/lib/feedback/dialogs';
import { bakePhotoEdits } from './bake';
import { EMPTY_EDITS, hasEdits, type PhotoEdits } from './edits';
import { filterByKey } from './filters';

/** For whoever shows the whole editor for one photo: its properties, and the way to the file that it shows. */
export function usePhotoEdits(uri: string) {
  const [selectedKey, onSelect] = useState('original');
  const [baking, setBaking] = useState(false);
  const edits = useRef(EMPTY_EDITS);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  async function bake() {
    const baked = await bakePhotoEdits(uri, filterByKey(selectedKey).matrix, edits.current);
    if (baked !== uri || !hasEdits(edits.current) || !isShown.current) return baked;
    // What was cut off or painted over may be just what nobody should see.
    const agreed = await confirmAction({
      title: 'Could not apply your edits',
      message: 'The photo can only be used as it was.',
      action: 'Use the original',
    });
    return agreed ? uri : null;
  }

  return {
    editor: {
      uri,
      selectedKey,
      onSelect,
      editsSoFar: () => edits.current,
      onEditsChange(now: PhotoEdits) {
        edits.current = now;
      },
    },
    baking,
    /** Hands over the file, unless one is being made already, or the person has left meanwhile. */
    async finish(onDone: (uri: string) => void) {
      if (baking) return;
      setBaking(true);
      const baked = await bake();
      setBaking(false);
      if (baked && isShown.current) onDone(baked);
    },
  };
}
