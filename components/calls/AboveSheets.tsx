import { type ReactNode, useState } from 'react';
import { TopModal } from '@/components/ui/TopModal';
import { isScreenCovered } from '@/lib/tips/pageTips';

/**
 * A call may come while a sheet is open, which is a window over everything else. Then the call takes a window too,
 * and the sheet waits beneath with what was typed into it. Otherwise it doesn't: banners and toasts stay in sight.
 */
export function AboveSheets({ onBack, children }: { onBack: () => void; children: ReactNode }) {
  const [needsWindow] = useState(isScreenCovered);
  if (!needsWindow) return children;
  return (
    <TopModal visible transparent animation="none" onClose={onBack}>
      {children}
    </TopModal>
  );
}
