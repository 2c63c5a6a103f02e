/** The address that the page was opened with. */
export const startAddress = typeof location === 'undefined' ? '' : location.href;

/** A link from a mail carries a sign-in behind its "#", or the reason why it has none. */
const isFromMail = () => /[#&](access_token|refresh_token|error_code)=/.test(location.hash);

// Whether the app takes that sign-in or refuses it, it must stay neither in the address bar nor in the history. The
// router writes back whatever it first reads there, so entry.js runs this before it.
if (startAddress) {
  if (isFromMail()) history.replaceState(history.state, '', location.pathname + location.search);
  // Put into the address bar of the very page that it leads to, such a link loads nothing by itself.
  window.addEventListener('popstate', () => isFromMail() && location.reload());
}
