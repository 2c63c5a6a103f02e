import { usePathname } from 'expo-router';
import { setStatusBarStyle } from 'expo-status-bar';
import { useEffect } from 'react';
import { useTheme } from '@/lib/look/theme';

/** Screens with a light head; all others begin with the gradient or a picture. */
const lightHead = /^\/($|chat\/|interests|privacy-setup)/;

/** The clock and icons of the system: dark only where they stand on a light ground. */
export default function StatusBarSync() {
  const path = usePathname();
  const { scheme } = useTheme();

  useEffect(() => {
    const style = scheme === 'light' && lightHead.test(path) ? 'dark' : 'light';
    const apply = () => setStatusBarStyle(style, false);
    apply();
    // A closing modal puts the old style back after its animation.
    const again = setTimeout(apply, 400);
    return () => clearTimeout(again);
  }, [path, scheme]);

  return null;
}
