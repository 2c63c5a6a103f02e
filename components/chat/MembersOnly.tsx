import { useLocalSearchParams } from 'expo-router';
import type { ReactNode } from 'react';
import type { EmptyWords } from '@/components/ui/load/Loaded';
import { UnlessMissing } from '@/components/ui/load/UnlessMissing';
import { useLoad } from '@/components/ui/load/useLoad';
import { amIn } from '@/queries/groups/members';

const OUTSIDE: EmptyWords = {
  icon: 'people-outline',
  title: 'You aren’t in this chat',
  body: 'It was deleted, or you have left it.',
};

/** Around a screen of the chat that the address names. Anybody else is told so, instead of being shown nothing. */
export function MembersOnly({ children }: { children: ReactNode }) {
  const { id } = useLocalSearchParams<{ id: string }>();
  const isIn = useLoad(['am-in', id], () => amIn(id));
  return (
    <UnlessMissing load={isIn} missing={OUTSIDE}>
      {children}
    </UnlessMissing>
  );
}
