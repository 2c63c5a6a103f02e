import { StyleSheet, View } from 'react-native';
import { theme as palette, useTheme } from '@/lib/look/theme';
import { liveStatusColor } from '@/queries/people/presence';

const AWAY_SINCE_LONG = '#D1D5DB';

/** Whether a person is here, at the corner of their picture. */
export function PresenceDot({ online, status }: { online: boolean; status: string | null }) {
  const theme = useTheme();
  const own = status && status !== 'available' ? liveStatusColor(status) : null;
  // Being busy says nothing about somebody who isn't here.
  const color = own && (online || status === 'away') ? own : online ? palette.online : AWAY_SINCE_LONG;
  const border = theme.scheme === 'dark' ? theme.surface : palette.white;
  return <View style={[styles.dot, { backgroundColor: color, borderColor: border }]} />;
}

const styles = StyleSheet.create({
  dot: {
    position: 'absolute',
    right: 1,
    bottom: 1,
    width: 13,
    height: 13,
    borderRadius: 7,
    borderWidth: 2,
  },
});
