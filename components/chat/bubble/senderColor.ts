const LIGHT = ['#CC5049', '#D67722', '#5C8BDB', '#40A920', '#309EBA', '#368AD1', '#C7508B'];
const DARK = ['#FF8E86', '#FFA357', '#8FB8FF', '#7FD66B', '#5ED3E6', '#6CB6FF', '#FF83B7'];

/** A colour that stays the same for a person, for names and quotes in groups. */
export function senderColor(key: string | null | undefined, dark: boolean): string {
  let hash = 0;
  const text = key ?? '';
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) | 0;
  return (dark ? DARK : LIGHT)[Math.abs(hash) % 7]!;
}
