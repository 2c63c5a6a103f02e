/*
 * Opens a photo and lets the person filter, crop, draw and write on it. `Editor` holds the pens,
 * `Opening` waits for the decoded photo, and `Editing` joins the stage to the tools of the current
 * mode. The chosen filter goes out through `onSelect`, all other edits through `onEditsChange`.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { EmptyState } from '@/components/ui/EmptyState';
import { TextPromptModal } from '@/components/ui/TextPromptModal';
import { space, theme } from '@/lib/look/theme';
import { openPhoto, type Photo } from '@/platform/drawing';
import type { PhotoEdits } from './edits';
import { filterByKey } from './filters';
import { Stage } from './Stage';
import { CropTools, DrawTools, FilterStrip, ModeBar, TextTools } from './tools';
import { type Pens, useEditor, usePens } from './useEditor';

export interface PhotoFilterEditorProps {
  uri: string;
  /**
   * The caller holds the choice: a tapped filter shows only once its key comes back here.
   */
  selectedKey?: string;
  onSelect: (key: string) => void;
  /** What was done to it before, when the editor's window was away in between. */
  editsSoFar?: () => PhotoEdits;
  /** Without it there are only the filters. */
  onEditsChange?: (edits: PhotoEdits) => void;
}

/** The photo, decoded once for the stage and all thumbnails. `null` until then. */
function usePhotoSource(uri: string): Photo | 'unreadable' | null {
  const [source, setSource] = useState<Photo | 'unreadable' | null>(null);
  useEffect(() => {
    let isWanted = true;
    // A failure becomes a value, so neither `then` below has a rejection to handle.
    const opening = openPhoto(uri).catch(() => 'unreadable' as const);
    opening.then((photo) => isWanted && setSource(photo));
    // The source is emptied first, so that the released photo is not kept for drawing. The release
    // hangs on the promise, so a photo that finishes decoding after the editor has gone is freed
    // too.
    return () => {
      isWanted = false;
      setSource(null);
      opening.then((photo) => photo !== 'unreadable' && photo.release());
    };
  }, [uri]);
  return source;
}

/**
 * The key mounts everything below anew for another photo, so no edits carry over from the last
 * one. The pens are held above that key and stay as they were set.
 */
export function Editor(props: PhotoFilterEditorProps) {
  return <Opening key={props.uri} {...props} pens={usePens()} />;
}

function Opening(props: PhotoFilterEditorProps & { pens: Pens }) {
  const photo = usePhotoSource(props.uri);
  if (!photo) return <ActivityIndicator color={theme.white} style={styles.middle} />;
  if (photo !== 'unreadable') return <Editing {...props} photo={photo} />;
  return (
    <View style={styles.middle}>
      <EmptyState
        icon="image-outline"
        title="This photo can’t be shown"
        body="It may be damaged, or in a format that isn’t known here."
      />
    </View>
  );
}

/**
 * Mounted only with a decoded photo, so the hooks here never have to deal with a missing one.
 */
function Editing(props: PhotoFilterEditorProps & { pens: Pens; photo: Photo }) {
  const { photo, onSelect, onEditsChange } = props;
  const editor = useEditor(photo, props.pens, props.editsSoFar);
  const { mode, edits, prompt } = editor;
  const filter = filterByKey(props.selectedKey);

  // An effect event calls the newest `onEditsChange` without being a dependency, so a caller that
  // passes a new function at each render sets off no extra report. The first report comes on
  // mount, with the edits the editor starts from.
  const report = useEffectEvent((now: PhotoEdits) => onEditsChange?.(now));
  useEffect(() => report(edits), [edits]);

  // A `prompt` opens the text dialog: with a layer it edits that layer's text, without one it adds
  // a new text, and null closes it.
  return (
    <>
      <Stage photo={photo} matrix={filter.matrix} editor={editor} />
      <View style={styles.tools}>
        {mode === 'filters' && <FilterStrip photo={photo} chosen={filter.key} onSelect={onSelect} />}
        {mode === 'crop' && <CropTools editor={editor} />}
        {mode === 'draw' && <DrawTools editor={editor} />}
        {mode === 'text' && <TextTools editor={editor} />}
      </View>
      {onEditsChange && <ModeBar editor={editor} />}
      <TextPromptModal
        visible={!!prompt}
        title={prompt?.layer ? 'Edit text' : 'Add text'}
        initialValue={prompt?.layer?.text}
        placeholder="Type something"
        maxLength={120}
        submitLabel="Done"
        onSubmit={editor.submitText}
        onClose={() => editor.setPrompt(null)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, justifyContent: 'center' },
  // As high in every mode, so that the photo doesn't jump.
  tools: { minHeight: 102, justifyContent: 'center', gap: space.s, paddingVertical: space.s },
});
