/**
 * In the browser, react-native-web waits for idle time before it adds rows to a long list. Chromium may report none as
 * long as someone scrolls, and the list would seem to end after a few rows. So use a short timer instead.
 */
const requestIdleCallback = (callback: IdleRequestCallback): number =>
  window.setTimeout(() => callback({ didTimeout: false, timeRemaining: () => 50 }), 1);

Object.assign(window, { requestIdleCallback, cancelIdleCallback: window.clearTimeout.bind(window) });
