/*
 * Two tables of cases fix the exact text of a map link and of a one-line address.
 */
import { expect, test } from 'vitest';
import { geoUrl } from '@/lib/navigation/openMaps';
import { addressLine } from './places';

// One null coordinate is enough to search by name and address instead, while 0,0 counts as a real
// position.
test.each([
  [{ name: "Gran's house", latitude: 12.5, longitude: -3.25 }, "geo:12.5,-3.25?q=12.5,-3.25(Gran's%20house)"],
  [{ name: 'Sea', latitude: 0, longitude: 0 }, 'geo:0,0?q=0,0(Sea)'],
  [{ name: 'Work', address: '1 Main St', latitude: 5, longitude: null }, 'geo:0,0?q=Work%2C%201%20Main%20St'],
])('%j opens %s', (place, address) => expect(geoUrl(place)).toBe(address));

// A name that only repeats the house number is dropped, and a blank one leaves no stray comma.
test.each([
  [
    { name: 'Old Mill', streetNumber: '4', street: 'Weir Lane', city: 'Bath', country: 'UK' },
    'Old Mill, 4 Weir Lane, Bath, UK',
  ],
  [
    { name: '4', streetNumber: '4', street: 'Weir Lane', city: null, subregion: 'Somerset' },
    '4 Weir Lane, Somerset',
  ],
  [{ name: ' ', country: 'UK' }, 'UK'],
])('%j reads %s', (found, line) => expect(addressLine(found)).toBe(line));
