import { useIsFocused } from 'expo-router';
import {
  type ComponentRef,
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Modal, type ModalProps, Platform, View } from 'react-native';
import { useWindowLayer } from '@/lib/navigation/backLayers';
import { coverScreen } from '@/lib/tips/pageTips';
import { focusFirstField, spareFocus } from '@/platform/keys';
import { useIsCovered } from './Covered';

const keep = (event: { stopPropagation(): void }) => event.stopPropagation();

/** In a browser a click in a window goes on to whatever opened it, such as the bubble around a poll. */
const KEEPS_ITS_CLICKS = Platform.OS === 'web' ? { onClick: keep, onContextMenu: keep } : {};

/** What is typed while a window slides in or out stays in its field. Call the result when it has come to rest. */
function useSparedFocus(visible: boolean, content: RefObject<unknown>): () => void {
  const end = useRef<() => void>(undefined);
  const finish = () => {
    end.current?.();
    end.current = undefined;
  };
  useLayoutEffect(() => {
    end.current = spareFocus(content.current);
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
  const content = useRef<ComponentRef<typeof View>>(null);
  const onRest = useSparedFocus(visible, content);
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
      onDismiss={onRest}
      onShow={() => {
        onRest();
        setShownOpening(openings.current);
      }}
    >
      <View ref={content} style={{ flex: 1 }} {...KEEPS_ITS_CLICKS}>
        {children}
      </View>
    </Modal>
  );
}
