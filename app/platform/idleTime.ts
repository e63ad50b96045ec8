// Only needed in the browser, see `idleTime.web.ts`.
export {};
