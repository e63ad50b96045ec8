import type { Table } from '../store';

/** The values of fields that were never filled. They are null only where the device can handle it. */
export const EMPTY = { Text: '', Number: 0, Flag: false, JSON: null } as const;

/** A type of the GraphQL schema. Its plain fields are listed by the kind of their values. */
export interface SchemaType extends Partial<Record<keyof typeof EMPTY, string>> {
  /** The table that its rows are stored in, if it has one. */
  table?: Table;
  /** The queries that list its rows. */
  lists?: readonly string[];
  /** Fields with a type of their own. */
  nested?: string;
}
