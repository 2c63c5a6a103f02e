/*
 * Puts the settings pages in one stack under a single SettingsProvider, which stays mounted while
 * pages are pushed and popped. Each entry of TITLES becomes a Stack.Screen that sets the header
 * title; the page itself comes from the route file of that name.
 */
import { Stack } from 'expo-router';
import { SettingsProvider } from '@/components/settings/page/SettingsProvider';
import { sharedOptions } from '@/components/shell/frame/stackScreens';
import { useTheme } from '@/lib/look/theme';

/** A link into the settings has their first page beneath it. */
export const unstable_settings = { anchor: 'index' };

/**
 * Keys must match the route names in this folder; a page without an entry still opens but gets no
 * title from here.
 */
const TITLES = {
  index: 'Settings',
  account: 'Account',
  privacy: 'Privacy & Security',
  notifications: 'Notifications',
  chat: 'Chat Settings',
  calls: 'Calls',
  'voice-video': 'Voice & Video',
  appearance: 'Appearance',
  accessibility: 'Accessibility',
  reactions: 'Reactions',
  payments: 'Payments',
  advanced: 'Advanced',
  'data-storage': 'Data & Storage',
  language: 'Language & Region',
  ai: 'AI Assistant',
  discovery: 'Discovery',
  availability: 'Availability',
  'notification-history': 'Notification history',
  backups: 'Backups',
  legal: 'Terms & policies',
};

export default function SettingsLayout() {
  const { surface } = useTheme();
  return (
    <SettingsProvider>
      <Stack
        screenOptions={{
          ...sharedOptions,
          headerBackTitle: 'Settings',
          contentStyle: { backgroundColor: surface },
        }}
      >
        {Object.entries(TITLES).map(([name, title]) => (
          <Stack.Screen key={name} name={name} options={{ title }} />
        ))}
      </Stack>
    </SettingsProvider>
  );
}
