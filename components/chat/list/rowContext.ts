import { createContext } from 'react';
import type { Animated } from 'react-native';
import type { BubbleCallbacks } from '@/components/chat/bubble/bubbleProps';
import type { ChatMessage } from '@/components/chat/open/chatStore';

/** The side that a swipe uncovers. */
export type SwipeSide = 'left' | 'right';

/** What rows ask of the chat around them. One object for the life of the screen, so that no row is drawn for it. */
export interface RowHandlers extends BubbleCallbacks {
  onSelect: (message: ChatMessage) => void;
  onSwipe: (message: ChatMessage, side: SwipeSide) => void;
  /** The row under the finger, and how far it is moved. */
  swipe: { touched: ChatMessage | null; distance: number; offset: Animated.Value };
}

export const RowHandlersContext = createContext<RowHandlers | null>(null);
