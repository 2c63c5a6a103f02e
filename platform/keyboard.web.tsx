/*
 * Stands in for the keyboard views with plain ones that add no room of their own.
 */
import { ScrollView, View } from 'react-native';
import type * as phone from './keyboard';

// A browser makes room for its keyboard by itself.

export const KeyboardProvider: typeof phone.KeyboardProvider = ({ children }) => children;

/**
 * `behavior` is taken out so that it doesn't reach the plain view.
 */
export const KeyboardAvoidingView: typeof phone.KeyboardAvoidingView = ({ behavior: _behavior, ...view }) => (
  <View {...view} />
);

export const KeyboardAwareScrollView: typeof phone.KeyboardAwareScrollView = ({
  bottomOffset: _offset,
  ...view
}) => <ScrollView {...view} />;
