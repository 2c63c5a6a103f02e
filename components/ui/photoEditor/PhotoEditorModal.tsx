/*
 * Puts the photo editor on a full screen with a bar to close or finish. `usePhotoEdits` supplies
 * the editor's props and the `finish` that ends in `onDone`, while closing calls `onClose` alone.
 * The editor darkens itself, so the dark theme here is for the bar and the screen around it.
 */
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/ui/Button';
import { IconButton } from '@/components/ui/IconButton';
import { Screen } from '@/components/ui/Screen';
import { TopModal } from '@/components/ui/TopModal';
import { DarkTheme, space, theme } from '@/lib/look/theme';
import { PhotoFilterEditor } from './PhotoFilterEditor';
import { usePhotoEdits } from './usePhotoEdits';

/** The editor on a screen of its own. `onDone` gets the new file, or `uri` when nothing was changed. */
export function PhotoEditorModal(props: { uri: string; onDone: (uri: string) => void; onClose: () => void }) {
  // `visible` is constant below, so the caller shows and hides this by mounting and unmounting it.
  const { editor, baking, finish } = usePhotoEdits(props.uri);
  return (
    <TopModal visible animation="fade" onClose={props.onClose}>
      <DarkTheme>
        <Screen top>
          <View style={styles.bar}>
            <IconButton icon="close" label="Close" size={28} color={theme.white} onPress={props.onClose} />
            <Button small label="Done" busy={baking} onPress={() => finish(props.onDone)} />
          </View>
          <PhotoFilterEditor {...editor} />
        </Screen>
      </DarkTheme>
    </TopModal>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 54,
    paddingHorizontal: space.l,
  },
});
