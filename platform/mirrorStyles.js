import { preprocess as prepare } from 'react-native-web/dist/exports/StyleSheet/preprocess';

// In a right-to-left layout a phone swaps every "left" and "right" of a style. A browser swaps only what is called
// "start" and "end", so that is what they are called here. See metro.config.cjs.

const SIDES = {};
for (const [side, end] of [
  ['Left', 'Start'],
  ['Right', 'End'],
]) {
  SIDES[side.toLowerCase()] = `insetInline${end}`;
  SIDES[`margin${side}`] = `marginInline${end}`;
  SIDES[`padding${side}`] = `paddingInline${end}`;
  SIDES[`border${side}Color`] = `borderInline${end}Color`;
  SIDES[`border${side}Width`] = `borderInline${end}Width`;
  SIDES[`borderTop${side}Radius`] = `borderStart${end}Radius`;
  SIDES[`borderBottom${side}Radius`] = `borderEnd${end}Radius`;
}
const ALIGNS = { left: 'start', right: 'end' };

export function preprocess(style, options) {
  const mirrored = {};
  for (const [name, value] of Object.entries(prepare(style, options))) mirrored[SIDES[name] ?? name] = value;
  if (mirrored.textAlign) {
    // For the rule in public/index.html, which sets all other text against the right edge.
    mirrored['--align-rtl'] = { left: 'right', right: 'left' }[mirrored.textAlign] ?? mirrored.textAlign;
    mirrored.textAlign = ALIGNS[mirrored.textAlign] ?? mirrored.textAlign;
  }
  return mirrored;
}
