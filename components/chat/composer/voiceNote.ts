import { askForMicrophone, type Recording, setAudioUse, startRecording } from '@/platform/audio';

const TICK_MS = 200;

type VoiceNotePhase = 'preparing' | 'recording' | 'paused' | 'review';

export interface RecordedNote {
  uri: string;
  mimeType: string;
  /** Whole seconds, at least one. */
  seconds: number;
}

export interface VoiceNoteState {
  phase: VoiceNotePhase;
  /** Recorded so far; pauses don't count. */
  ms: number;
  /** The finished recording, to be heard before it is sent. */
  note: RecordedNote | null;
}

export interface VoiceNote {
  pauseOrResume(): void;
  /** Ends the recording to hear it. */
  review(): Promise<void>;
  send(): Promise<void>;
  /** Throws the recording away; also when its bar goes. */
  discard(): void;
}

/** Records from now on. `onCancel` runs when nothing can come of it any more. */
export function recordVoiceNote(handlers: {
  onState: (state: VoiceNoteState) => void;
  onSend: (note: RecordedNote) => void;
  onCancel: () => void;
}): VoiceNote {
  const { onState, onSend, onCancel } = handlers;
  let phase: VoiceNotePhase = 'preparing';
  let recording: Recording | null = null;
  let note: RecordedNote | null = null;
  let recorded = 0;
  let since: number | null = null;
  let busy = false;
  let gone = false;

  const elapsed = () => recorded + (since === null ? 0 : Date.now() - since);
  const tell = () => !gone && onState({ phase, ms: elapsed(), note });
  const tick = setInterval(tell, TICK_MS);

  const cancel = () => {
    if (gone) return;
    end();
    onCancel();
  };
  function end() {
    gone = true;
    clearInterval(tick);
    // The microphone stays in use until its recorder is told.
    recording?.stop().catch(() => {});
    recording = null;
    // A phone that stays set for recording still plays.
    setAudioUse('playback').catch(() => {});
  }

  async function start() {
    if (!(await askForMicrophone())) return cancel();
    if (gone) return;
    await setAudioUse('record');
    if (!gone) recording = await startRecording();
    // What was taken since the bar went is given back too.
    if (gone) return end();
    since = Date.now();
    phase = 'recording';
    tell();
  }
  start().catch(() => (gone ? end() : cancel()));

  async function finish(): Promise<RecordedNote | null> {
    recorded = elapsed();
    since = null;
    const file = await recording?.stop();
    recording = null;
    return file ? { ...file, seconds: Math.max(1, Math.round(recorded / 1000)) } : null;
  }

  return {
    pauseOrResume() {
      if (busy || !recording) return;
      try {
        if (phase === 'recording') {
          recording.pause();
          recorded = elapsed();
          since = null;
          phase = 'paused';
        } else {
          recording.resume();
          since = Date.now();
          phase = 'recording';
        }
      } catch {
        // The recorder stays as it was, and so does the bar.
      }
      tell();
    },
    async review() {
      if (busy || !recording) return;
      busy = true;
      note = await finish().catch(() => null);
      busy = false;
      if (!note) return cancel();
      phase = 'review';
      // The note can be sent whether or not the phone switches over.
      setAudioUse('playback').catch(() => {});
      tell();
    },
    async send() {
      if (busy || phase === 'preparing') return;
      busy = true;
      const finished = note ?? (await finish().catch(() => null));
      if (gone) return;
      if (!finished) return cancel();
      end();
      onSend(finished);
    },
    discard() {
      if (!gone) end();
    },
  };
}
