// Phones' browsers can buzz, others do nothing. Without a tap on the page first they refuse, which is fine.

let repeating: ReturnType<typeof setInterval> | undefined;

function buzz(pattern: number | number[]) {
  try {
    if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(pattern);
  } catch {
    // A browser that cannot vibrate stays still.
  }
}

export const impact = (strength: 'light' | 'medium' | 'heavy') =>
  buzz({ light: 10, medium: 20, heavy: 35 }[strength]);

export const notice = (kind: 'success' | 'warning' | 'error') =>
  buzz({ success: [15, 60, 15], warning: [25, 80, 25], error: [30, 60, 30, 60, 30] }[kind]);

export const selectionTick = () => buzz(6);

/** Milliseconds of wait, buzz, wait, buzz …; `repeat` goes on until `stopVibrating`. */
export function vibrate(pattern: number[], repeat = false) {
  stopVibrating();
  // The phone's patterns begin with a wait, the browser's with a buzz.
  const run = () => buzz([0, ...pattern]);
  run();
  if (repeat)
    repeating = setInterval(
      run,
      Math.max(
        200,
        pattern.reduce((sum, part) => sum + part, 0),
      ),
    );
}

export function stopVibrating() {
  clearInterval(repeating);
  repeating = undefined;
  buzz(0);
}
