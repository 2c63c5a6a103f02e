import { useEffect, useState } from 'react';

/** A typed text as it stood at the last pause, so that quick typing makes one request. */
export function useSettled(text: string, pauseMs = 300): string {
  const [settled, settle] = useState(text);
  useEffect(() => {
    const timer = setTimeout(settle, pauseMs, text);
    return () => clearTimeout(timer);
  }, [text, pauseMs]);
  return settled;
}
