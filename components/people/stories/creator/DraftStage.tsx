/*
 * Shows the selected draft in large with its stickers on top, and a note below if it will be
 * posted in parts. A video plays muted in a loop, while a photo comes with the filter chooser. The
 * stage holds no state: each edit leaves as a patch through `onChange`, and tapping a sticker asks
 * the owner through `onEdit` to open its editor.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { Removable } from '@/components/people/profile/tiles';
import { PollSticker, QuestionSticker, StickerPill } from '@/components/people/stories/stickers';
import { Notice } from '@/components/ui/display/Notice';
import { PhotoFilterEditor } from '@/components/ui/photoEditor/PhotoFilterEditor';
import { space } from '@/lib/look/theme';
import { voiceClock } from '@/lib/time/mediaClock';
import { Video } from '@/platform/video';
import { LONGEST_POSTED_MS, partsOf, STORY_CLIP_MS, type StoryDraft } from './storyDraft';

export type StickerKind = 'poll' | 'question';

/** The selected item as its viewers will see it. */
export function DraftStage(props: {
  draft: StoryDraft;
  /**
   * A patch holds just the fields that change. Null takes a sticker off, and a new filter also
   * clears `sent`, so an earlier upload isn't used with the wrong look.
   */
  onChange: (patch: Partial<StoryDraft>) => void;
  onEdit: (sticker: StickerKind) => void;
}) {
  const { draft, onChange, onEdit } = props;
  const { asset, poll, question } = draft;
  return (
    <>
      <View style={styles.stage}>
        {asset.isVideo ? (
          <Video
            key={draft.key}
            uri={asset.uri}
            autoPlay
            loop
            muted
            fit="contain"
            style={StyleSheet.absoluteFill}
          />
        ) : (
          <PhotoFilterEditor
            uri={asset.uri}
            selectedKey={draft.filterKey}
            // What an attempt that failed has uploaded has the old filter.
            onSelect={(filterKey) => onChange({ filterKey, sent: undefined })}
          />
        )}
        {(poll || question) && (
          <ScrollView style={styles.layer} contentContainerStyle={styles.stickers}>
            {poll && (
              <Removable label="Remove poll" onRemove={() => onChange({ poll: null })}>
                <PollSticker title={poll.question} label="Edit poll" onPress={() => onEdit('poll')}>
                  {poll.options.map((option) => (
                    <StickerPill key={option} text={option} />
                  ))}
                </PollSticker>
              </Removable>
            )}
            {question && (
              <Removable label="Remove question" onRemove={() => onChange({ question: null })}>
                <QuestionSticker title={question} label="Edit question" onPress={() => onEdit('question')}>
                  <StickerPill text="Viewers type an answer here" />
                </QuestionSticker>
              </Removable>
            )}
          </ScrollView>
        )}
      </View>
      <SplitNote draft={draft} />
    </>
  );
}

/**
 * Tells before posting that a draft becomes several stories, or that its end will be left out.
 * With no parts from `partsOf` there is no note.
 */
function SplitNote({ draft }: { draft: StoryDraft }) {
  const parts = partsOf(draft).length;
  if (!parts) return null;
  // A few seconds more aren't worth the warning.
  const isCut = (draft.asset.durationMs ?? 0) > LONGEST_POSTED_MS + 3000;
  // The constants are in milliseconds, but `voiceClock` and the text want seconds, hence the
  // division by 1000.
  const text = isCut
    ? `Posts the first ${voiceClock(LONGEST_POSTED_MS / 1000)} as ${parts} stories`
    : `Posts as ${parts} stories of up to ${STORY_CLIP_MS / 1000} s`;
  return <Notice icon="film-outline" tone="muted" text={text} style={styles.note} />;
}

/**
 * `layer` floats over the picture and takes at most 80% of the stage's height. A poll taller than
 * that scrolls within it instead of being cut off by the stage's hidden overflow.
 */
const styles = StyleSheet.create({
  stage: { flex: 1, overflow: 'hidden' },
  layer: { position: 'absolute', top: 0, maxHeight: '80%', alignSelf: 'center' },
  stickers: { paddingVertical: space.l, gap: space.m },
  note: { marginHorizontal: space.l, marginTop: space.s },
});
