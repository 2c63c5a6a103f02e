/*
 * With no key here, a changed id reaches the form as a prop.
 */
import { useLocalSearchParams } from 'expo-router';
import { FormScreen } from '@/components/workspace/forms/FormScreen';

export default function FormRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <FormScreen id={id} />;
}
