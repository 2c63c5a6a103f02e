import { Words } from '@/components/ui/display/Words';
import { space } from '@/lib/look/theme';

/** A sentence that stands among rows. */
export const Explanation = ({ text }: { text: string }) => (
  <Words kind="muted" style={{ padding: space.l }}>
    {text}
  </Words>
);
