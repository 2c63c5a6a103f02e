/** The answer, or `null` when it fails or takes longer than somebody wants to wait. The work itself goes on. */
export function within<T>(patienceMs: number, answer: PromiseLike<T>): Promise<T | null> {
  return new Promise((resolve) => {
    const settle = (value: T | null) => {
      clearTimeout(timer);
      resolve(value);
    };
    const timer = setTimeout(settle, patienceMs, null);
    answer.then(settle, () => settle(null));
  });
}
