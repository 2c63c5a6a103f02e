import { useIsFocused } from 'expo-router';
import {
  type ComponentRef,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Modal, type ModalProps, Platform, View } from 'react-native';
import { useWindowLayer } from '@/lib/navigation/backLayers';
import { coverScreen } from '@/lib/tips/pageTips';
import { deferFocus, focusFirstField } from '@/platform/keys';
import { useIsCovered } from './Covered';

const keep = (event: { stopPropagation(): void }) => event.stopPropagation();

/** In a browser a click in a window goes on to whatever opened it, such as the bubble around a poll. */
const KEEPS_ITS_CLICKS = Platform.OS === 'web' ? { onClick: keep, onContextMenu: keep } : {};

/** A window holds the focus while it fades, against the field of the prompt that one of its choices has opened. */
function useFocusAfterwards(visible: boolean): () => void {
  const serve = useRef<() => void>(undefined);
  const wasVisible = useRef(false);
  const finish = () => {
    serve.current?.();
    serve.current = undefined;
  };
  useLayoutEffect(() => {
    if (wasVisible.current && !visible) serve.current = deferFocus();
    wasVisible.current = visible;
    return finish;
  }, [visible]);
  return finish;
}

/**
 * Whether the app's lock is up. The newest window is the topmost, so none may open meanwhile; those that are open stay
 * beneath the lock with what was typed into them.
 */
export const LockedContext = createContext(false);

/**
 * A window over everything that is open, from edge to edge. It shows only while its screen is in view, and
 * Back closes it. Tips and offers wait until it is gone.
 *
 * It is made anew each time it opens: a browser stacks windows in the order they were made, so that one made at the
 * start would open beneath the others.
 */
export function TopModal(props: {
  visible: boolean;
  /** The back button. */
  onClose: () => void;
  animation?: ModalProps['animationType'];
  /** Shows what is behind it. */
  transparent?: boolean;
  children: ReactNode;
}) {
  const { onClose, animation = 'slide', transparent, children } = props;
  const isCovered = useIsCovered();
  const isLocked = useContext(LockedContext);
  const wasVisible = useRef(false);
  const visible = useIsFocused() && !isCovered && props.visible && (wasVisible.current || !isLocked);
  const onRequestClose = useWindowLayer(visible, onClose);
  const openings = useRef(0);
  if (visible && !wasVisible.current) openings.current++;
  wasVisible.current = visible;
  useEffect(() => (visible ? coverScreen() : undefined), [visible]);
  const onDismiss = useFocusAfterwards(visible);
  const content = useRef<ComponentRef<typeof View>>(null);
  const [shownOpening, setShownOpening] = useState(0);
  useEffect(() => (shownOpening ? focusFirstField(content.current) : undefined), [shownOpening]);
  return (
    <Modal
      key={openings.current}
      visible={visible}
      transparent={transparent}
      animationType={animation}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onRequestClose}
      onDismiss={onDismiss}
      onShow={() => setShownOpening(openings.current)}
    >
      <View ref={content} style={{ flex: 1 }} {...KEEPS_ITS_CLICKS}>
        {children}
      </View>
    </Modal>
  );
}
