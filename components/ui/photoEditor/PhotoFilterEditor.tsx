/*
 * Shows the photo editor in the dark theme, with a spinner until its code has arrived. Only the
 * type of its props is imported directly, which loads nothing.
 */
import { lazy, Suspense } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { DarkTheme, theme } from '@/lib/look/theme';
import type { PhotoFilterEditorProps } from './Editor';

/**
 * `lazy` needs a default export, so the named one is wrapped.
 */
const Editor = lazy(async () => ({ default: (await import('./lateParts')).Editor }));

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
