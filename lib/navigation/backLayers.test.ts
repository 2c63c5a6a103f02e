/*
 * Runs the layer stack with the platform's back button replaced by stubs, so `closeTopBackLayer`
 * is called directly in place of a press.
 */
import { expect, test, vi } from 'vitest';
import { closeTopBackLayer, pushBackLayer } from '@/lib/navigation/backLayers';

vi.mock('@/platform/backButton', () => ({ onBackPress: () => () => {}, expectBackPress: () => {} }));

test('back closes one layer at a time, the newest first', () => {
  const closed: string[] = [];
  const open = (name: string) => {
    // The callback takes its own layer off, because `closeTopBackLayer` only calls it and removes
    // nothing.
    const remove = pushBackLayer(() => {
      closed.push(name);
      remove();
    });
    return remove;
  };
  open('search');
  const removeMenu = open('menu');
  open('selection');
  expect(closeTopBackLayer()).toBe(true);
  // Closed by its own button: the next press goes to what lies beneath.
  removeMenu();
  expect(closeTopBackLayer()).toBe(true);
  expect(closeTopBackLayer()).toBe(false);
  expect(closed).toEqual(['selection', 'search']);
});
