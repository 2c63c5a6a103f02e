import { Button } from '@/components/ui/Button';

/** At the right of a section's label. `what` is for people who hear the screen. */
export const AddLink = ({ what, onPress }: { what: string; onPress: () => unknown }) => (
  <Button
    kind="link"
    small
    icon="add-circle-outline"
    label="Add"
    accessibilityLabel={`Add ${what}`}
    onPress={onPress}
  />
);
