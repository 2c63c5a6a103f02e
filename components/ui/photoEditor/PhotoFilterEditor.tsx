import { lazy, Suspense } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { DarkTheme, theme } from '@/lib/look/theme';
import type { PhotoEdits } from './edits';

const Editor = lazy(async () => ({ default: (await import('./lateParts')).Editor }));

export interface PhotoFilterEditorProps {
  uri: string;
  selectedKey?: string;
  onSelect: (key: string) => void;
  /** Without it there are only the filters. */
  onEditsChange?: (edits: PhotoEdits) => void;
}

/** Filters, crop, drawing and text for one photo. It writes no file: see `usePhotoEdits`. */
export function PhotoFilterEditor(props: PhotoFilterEditorProps) {
  return (
    <DarkTheme>
      <View style={styles.editor}>
        <Suspense fallback={<ActivityIndicator color={theme.white} style={styles.editor} />}>
          <Editor {...props} />
        </Suspense>
      </View>
    </DarkTheme>
  );
}

const styles = StyleSheet.create({ editor: { flex: 1, alignSelf: 'stretch' } });
