/*
 * Turns metres into a short, rounded text in metric or imperial units, chosen by the measurement
 * preference or else by the region of the device.
 */
import { deviceRegion } from '@/lib/device/deviceRegion';
import { getPrefs } from '@/lib/settings/prefs';

const METRES_A_MILE = 1609.344;
const FEET_A_METRE = 3.28084;

/**
 * An explicit setting wins over the region; any other value, such as 'auto', falls through to it.
 * An unknown region counts as metric.
 */
export function usesMiles(system: string = getPrefs().measurement_system, region = deviceRegion()): boolean {
  if (system === 'imperial' || system === 'metric') return system === 'imperial';
  return ['US', 'GB', 'LR', 'MM'].includes(region ?? '');
}

/**
 * Rounds to tens but never below 10, so 0 metres reads "10 m".
 */
const near = (value: number) => Math.max(10, Math.round(value / 10) * 10);
/**
 * One decimal below 10, whole numbers from there on.
 */
const far = (value: number) => (value < 10 ? value.toFixed(1) : Math.round(value));

/** "490 ft", "2.4 km"; empty for what is no distance. */
export function formatDistance(metres: number, inMiles = usesMiles()): string {
  // The unit is chosen before rounding, so 995 gives "1000 m", not "1.0 km".
  if (!Number.isFinite(metres) || metres < 0) return '';
  if (!inMiles) return metres < 1000 ? `${near(metres)} m` : `${far(metres / 1000)} km`;
  const miles = metres / METRES_A_MILE;
  return miles < 0.1 ? `${near(metres * FEET_A_METRE)} ft` : `${far(miles)} mi`;
}
