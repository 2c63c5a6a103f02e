import type { FC, ReactNode } from 'react';
import type { ScrollViewProps, ViewProps } from 'react-native';
import * as keyboard from 'react-native-keyboard-controller';

// Views that keep clear of the keyboard on the screen.

export const KeyboardProvider: FC<{ children: ReactNode }> = keyboard.KeyboardProvider;

/** It finds out by itself what stands above it, such as a screen's header. */
export const KeyboardAvoidingView: FC<ViewProps & { behavior: 'padding' }> = (props) => (
  <keyboard.KeyboardAvoidingView automaticOffset {...props} />
);

/** `bottomOffset` is the room between the keyboard and the field that has the focus. */
export const KeyboardAwareScrollView: FC<ScrollViewProps & { bottomOffset: number }> =
  keyboard.KeyboardAwareScrollView;
