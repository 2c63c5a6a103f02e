import { keepAwake } from '@/platform/keepAwake';

// What Android wants around a call: a service that keeps it running behind other apps, the way its sound goes, and a
// notification that fills the screen. A phone that refuses any of it still has the call while the app is in front.

const ONGOING = 'ongoing_call';
const RINGING = 'ringing_call';

const notifications = () => import('react-native-notify-kit');
const routing = async () => (await import('react-native-incall-manager')).default;

let turn: Promise<unknown> = Promise.resolve();

/** One after the other, so that the end of one call can't overtake the start of the next. */
function inTurn(work: () => Promise<unknown>) {
  turn = turn.then(work).catch((error) => console.warn('[call service]', error?.message));
}

let registered = false;

/** Registers the task that the service runs. It does nothing but last. */
export function initCallForegroundService(): void {
  if (registered) return;
  registered = true;
  inTurn(async () => {
    const { default: notify } = await notifications();
    notify.registerForegroundService(() => new Promise(() => {}));
    // A tap opens the app, which is all there is to do.
    notify.onBackgroundEvent(async () => {});
  });
}

export interface Ongoing {
  title: string;
  microphone: boolean;
  camera: boolean;
}

/** Keeps a call or room running behind other apps. Say it again when microphone or camera come to be used. */
export function keepRunning({ title, microphone, camera }: Ongoing): void {
  inTurn(async () => {
    const { default: notify, AndroidForegroundServiceType: Type, AndroidImportance } = await notifications();
    const channelId = await notify.createChannel({
      id: ONGOING,
      name: 'Ongoing calls',
      importance: AndroidImportance.LOW,
    });
    await notify.displayNotification({
      id: ONGOING,
      title,
      body: 'Tap to return',
      android: {
        channelId,
        smallIcon: 'notification_icon',
        ongoing: true,
        asForegroundService: true,
        // Android refuses a type whose permission the person hasn't given.
        foregroundServiceTypes: [
          Type.FOREGROUND_SERVICE_TYPE_MEDIA_PLAYBACK,
          ...(microphone ? [Type.FOREGROUND_SERVICE_TYPE_MICROPHONE] : []),
          ...(camera ? [Type.FOREGROUND_SERVICE_TYPE_CAMERA] : []),
        ],
        pressAction: { id: 'default' },
      },
    });
  });
}

let calls = 0;
let letSleep: (() => void) | undefined;

/** Takes the phone's sound for a call; with a picture the screen also stays on. */
export function beginCallAudio({ speaker, picture }: { speaker: boolean; picture: boolean }): void {
  inTurn(async () => (await routing()).start({ media: speaker ? 'video' : 'audio' }));
  // Under a tag of its own: the call before may still be letting go of the screen.
  if (picture) letSleep ??= keepAwake(`call ${++calls}`);
}

/** Whether there is an earpiece to choose the loudspeaker over. */
export const hasEarpiece: boolean = true;

export function setSpeaker(on: boolean): void {
  inTurn(async () => (await routing()).setForceSpeakerphoneOn(on));
}

/** Gives back all that `keepRunning` and `beginCallAudio` took. */
export function stopRunning(): void {
  inTurn(async () => (await routing()).stop());
  letSleep?.();
  letSleep = undefined;
  inTurn(async () => (await notifications()).default.stopForegroundService());
}

/** Brings the app forward for a call that rings while it is behind others. Returns how to take that back. */
export function showRinging(title: string, body: string): () => void {
  inTurn(async () => {
    const { default: notify, AndroidCategory } = await notifications();
    await notify.displayNotification({
      id: RINGING,
      title,
      body,
      android: {
        channelId: 'incoming_call',
        smallIcon: 'notification_icon',
        category: AndroidCategory.CALL,
        timeoutAfter: 60_000,
        pressAction: { id: 'default' },
        fullScreenAction: { id: 'default' },
      },
    });
  });
  return () => inTurn(async () => (await notifications()).default.cancelNotification(RINGING));
}
