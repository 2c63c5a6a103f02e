import { Stack } from 'expo-router';
import { HeaderIcon } from '@/components/ui/IconButton';

/** The header of a list: its title, and the plus that adds to it. */
export function AddHeader({ title, label, onAdd }: { title: string; label: string; onAdd: () => void }) {
  return (
    <Stack.Screen
      options={{ title, headerRight: () => <HeaderIcon icon="add" label={label} onPress={onAdd} /> }}
    />
  );
}
