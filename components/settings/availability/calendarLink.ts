/**
 * Recognises a pasted calendar address and shortens a stored one for display, keeping the host and
 * the end of the path.
 */
export const looksLikeCalendarLink = (text: string): boolean =>
  /^(https?|webcals?):\/\/[^/\s]+\.\S+$/i.test(text.trim());

/** The link without its secret middle. */
export function maskCalendarLink(link: string): string {
  const parts = /^(?:https?|webcals?):\/\/(?:[^/?#]*@)?([^/?#:]+)[^/?#]*([^?#]*)/i.exec(link);
  // Text that isn't such a link keeps 12 characters in front and 8 behind if longer than 24.
  if (!parts) return link.length > 24 ? `${link.slice(0, 12)}…${link.slice(-8)}` : link;
  const [, host, path = ''] = parts;
  // Empty pieces are skipped, so '/a/b/' gives 'b'.
  const last = path.split('/').findLast(Boolean);
  return `${host}/…${last ? `/${last.slice(-24)}` : ''}`;
}
