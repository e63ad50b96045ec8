/** Thrown when a request or a data file is invalid. The message says why. Nothing has been stored. */
export class BadRequest extends Error {}
