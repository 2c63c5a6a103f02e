import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { onEscape } from '@/platform/backButton';

/** While its screen is in view, Escape closes this. For what Back isn't to close, or closes by itself. */
export function useEscape(onClose: () => void, active = true): void {
  const listens = useIsFocused() && active;
  const close = useEffectEvent(onClose);
  useEffect(() => (listens ? onEscape(() => close()) : undefined), [listens]);
}
