// biome-ignore lint/suspicious/noExplicitAny: what the app and its phone hand each other has no types here
export type Native = any;

const NOT_THERE = /^(then|toJSON|REANIMATED_MAGIC_KEY|_.*)$/;

/**
 * A part of the phone of which a test needs only what is `known`: the rest can be called and does nothing. Where it has
 * classes, they descend from `Base`.
 */
export function idle(known: Native = {}, Base?: Native): Native {
  return new Proxy(known, {
    get(target, key) {
      if (key in target || typeof key === 'symbol' || NOT_THERE.test(key)) return target[key];
      const isClass = Base && /^[A-Z][a-z]/.test(key);
      target[key] = isClass
        ? class extends Base {
            constructor() {
              super();
              // biome-ignore lint/correctness/noConstructorReturn: each of its objects is idle, too
              return idle(this, Base);
            }
          }
        : () => (key.endsWith('Async') ? Promise.resolve() : undefined);
      return target[key];
    },
    // Else the app would take it for an object from the other side of the bridge.
    has: (target, key) => key in target,
  });
}
