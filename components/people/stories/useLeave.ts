import { useNavigation } from 'expo-router';
import { leave } from '@/lib/navigation/leave';

/** Closes this screen, unless it is gone or covered by now: going back would then close another. */
export function useLeave(): () => void {
  const navigation = useNavigation();
  return () => {
    if (navigation.isFocused()) leave('/');
  };
}
