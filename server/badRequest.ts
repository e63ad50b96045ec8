/** What was sent can't be taken; the message says why, and nothing has changed. */
export class BadRequest extends Error {}
