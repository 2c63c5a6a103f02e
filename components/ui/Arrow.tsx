import Ionicons from '@expo/vector-icons/Ionicons';
import type { ComponentProps } from 'react';
import { useRightToLeft } from '@/lib/look/useRightToLeft';

const MIRRORED = { transform: [{ scaleX: -1 }] };

/** An icon that may point back or onward: then it turns with the layout. */
export function Arrow({ style, ...icon }: ComponentProps<typeof Ionicons>) {
  const turns = useRightToLeft() && /^(arrow|chevron)-(back|forward)/.test(String(icon.name));
  return <Ionicons {...icon} style={[style, turns && MIRRORED]} />;
}
