/** Thrown for an invalid request or data file, before anything is stored. The message explains the problem. */
export class BadRequest extends Error {}
