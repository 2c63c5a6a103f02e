const ENDS_SENTENCE = '.,!?:;)]';

/** The web addresses in a text, each once, in their order. A mark that closes the sentence is no part of one. */
export function linksIn(text: string | null | undefined): string[] {
  const links = new Set<string>();
  for (const found of text?.match(/https?:\/\/[^\s<>"']+/gi) ?? []) {
    let end = found.length;
    while (ENDS_SENTENCE.includes(found[end - 1]!)) end--;
    links.add(found.slice(0, end));
  }
  return [...links];
}

/** Whether an address that somebody else wrote leads to the web, and not into the phone. */
export const isWebLink = (address: string): boolean => /^https?:\/\/\S/i.test(address);
