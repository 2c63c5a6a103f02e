// No browser lets a page forbid pictures of itself.

export const blockCapture = (_holder = 'default'): void => {};

export const allowCapture = (_holder = 'default'): void => {};

export const canBlockCapture: boolean = false;
