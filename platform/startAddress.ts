/** The address that the page was opened with; a phone hands its links to the router. */
export const startAddress: string = '';
