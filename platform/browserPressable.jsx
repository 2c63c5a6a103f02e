import Pressable from 'react-native-web/dist/exports/Pressable';

// What a phone's Pressable does and the browser's leaves out. Every Pressable of the web app is this one: see
// metro.config.cjs.

const ANSWERS_TO_SPACE = ['switch', 'radio', 'checkbox', 'tab'];

/** The rule for `data-slop` in public/index.html lays this margin around the control, behind its neighbours. */
function slopStyle(slop) {
  const sides = ['top', 'right', 'bottom', 'left'].map((side) =>
    typeof slop === 'number' ? slop : slop[side],
  );
  return { '--slop': sides.map((width = 0) => `${-width}px`).join(' '), zIndex: 'auto' };
}

export default function BrowserPressable({ hitSlop, ...props }) {
  const { disabled, onPress, onLongPress, onPressOut, style } = props;

  // The right button and the menu key stand for holding, unless holding lasts until it is let go.
  const onContextMenu = (event) => {
    props.onContextMenu?.(event);
    if (disabled || !onLongPress || onPressOut || event.isPropagationStopped()) return;
    // React also brings the events of windows that were opened from within the control.
    if (!event.currentTarget.contains(event.target)) return;
    event.preventDefault();
    event.stopPropagation();
    onLongPress(event);
  };

  const onKeyDown = (event) => {
    props.onKeyDown?.(event);
    if (disabled || event.key !== ' ' || event.target !== event.currentTarget) return;
    if (!ANSWERS_TO_SPACE.includes(props.role ?? props.accessibilityRole)) return;
    event.preventDefault();
    if (!event.repeat) onPress?.(event);
  };

  const widened = !!hitSlop && {
    dataSet: { ...props.dataSet, slop: '' },
    style: (state) => [slopStyle(hitSlop), typeof style === 'function' ? style(state) : style],
  };
  return <Pressable {...props} {...widened} onContextMenu={onContextMenu} onKeyDown={onKeyDown} />;
}
