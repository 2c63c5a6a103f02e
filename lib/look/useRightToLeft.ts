/*
 * Ties the layout direction to the preferences record; a change that leaves the boolean the same
 * renders nothing anew.
 */
import { useSyncExternalStore } from 'react';
import { prefsRecord } from '@/lib/settings/prefs';
import { isRightToLeft } from '@/platform/direction';

const inForce = () => isRightToLeft(prefsRecord.get().prefer_rtl_layout);

/** Whether the layout is mirrored. */
export const useRightToLeft = (): boolean => useSyncExternalStore(prefsRecord.subscribe, inForce, inForce);
