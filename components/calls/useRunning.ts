import { useEffect, useState } from 'react';

/** Something that runs for as long as its view is there: no call or room outlives its place in the dock. */
export function useRunning<T>(start: () => T, stop: (running: T) => void): T | undefined {
  const [running, setRunning] = useState<T>();
  useEffect(() => {
    const started = start();
    setRunning(started);
    return () => stop(started);
  }, []);
  return running;
}
