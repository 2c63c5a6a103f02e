import type { ReactNode } from 'react';
import { Modal } from 'react-native';
import { DarkTheme } from '@/lib/look/theme';

/** A dark window in front of everything, which Back doesn't close. */
export const GateWindow = ({ children }: { children: ReactNode }) => (
  <Modal visible animationType="none" statusBarTranslucent navigationBarTranslucent onRequestClose={() => {}}>
    <DarkTheme>{children}</DarkTheme>
  </Modal>
);
