import { router, useNavigation } from 'expo-router';

/** Closes this screen, unless it is gone or covered by now: going back would then close another. */
export function useLeave(): () => void {
  const navigation = useNavigation();
  return () => {
    if (!navigation.isFocused()) return;
    if (router.canGoBack()) router.back();
    else router.replace('/(app)');
  };
}
