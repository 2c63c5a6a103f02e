import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Column, Line } from '@/components/ui/display/layout';
import { Words } from '@/components/ui/display/Words';
import { Loaded } from '@/components/ui/load/Loaded';
import type { Load } from '@/components/ui/load/useLoad';
import { useWrite } from '@/components/ui/load/useWrite';
import { FieldLabel } from '@/components/ui/TextField';
import { showAlert } from '@/lib/feedback/alerts';
import { pickMedia } from '@/platform/mediaPicker';
import { uploadChatMedia } from '@/queries/upload';

/** Lets me pick a picture in this shape and gives its address; nothing when I didn't, or it could not be stored. */
export function usePictureUpload(me: string, aspect: [number, number], quality: number) {
  const { write, busy } = useWrite();
  /** `failure` stands in for the upload's own words. */
  async function upload(failure?: string) {
    const [picked] = await pickMedia({ quality, aspect });
    if (!picked) return null;
    const tell = (message: string) => showAlert('Upload failed', failure ?? (message || 'Could not upload.'));
    return (await write(tell, () => uploadChatMedia(me, picked.uri, picked.mimeType)))?.value.url;
  }
  return { upload, uploading: busy };
}

/** Pictures as a field of the form. */
export function TileField<T>(props: { label: string; hint: string; load: Load<T>; children: ReactNode }) {
  const { label, hint, load, children } = props;
  return (
    <View>
      <FieldLabel text={label} />
      <Loaded load={load} failure={`Could not load your ${label.toLowerCase()}`}>
        {() => (
          <Column gap="s">
            <Line wrap>{children}</Line>
            <Words kind="muted">{hint}</Words>
          </Column>
        )}
      </Loaded>
    </View>
  );
}
