/*
 * Opens one workflow by id; without a key, its state can outlive a changed id.
 */
import { useLocalSearchParams } from 'expo-router';
import { WorkflowScreen } from '@/components/workspace/workflows/WorkflowScreen';

export default function WorkflowRoute() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return <WorkflowScreen id={id} />;
}
