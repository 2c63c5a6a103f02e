/**
 * A number as people type it. A comma is the decimal mark, unless exactly three digits end the number after it:
 * "45,50" is 45.5 and "1,250" is 1250. `NaN` when it can't be read.
 */
export function readNumber(typed: string): number {
  const text = typed.trim();
  const hasThousands = /^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/.test(text);
  const plain = hasThousands ? text.replaceAll(',', '') : text.replace(',', '.');
  return /^\d*\.?\d*$/.test(plain) ? Number(plain) : Number.NaN;
}
