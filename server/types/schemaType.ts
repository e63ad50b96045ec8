import type { Table } from '../store';

/** What a field answers that nobody filled: never null where the device expects a value. */
export const EMPTY = { Text: '', Number: 0, Flag: false, JSON: null } as const;

/** A type of the GraphQL schema: its plain fields by what they hold. */
export interface SchemaType extends Partial<Record<keyof typeof EMPTY, string>> {
  /** Where its rows are kept, if they are rows. */
  table?: Table;
  /** The queries that list them. */
  lists?: readonly string[];
  /** Fields with a type of their own. */
  nested?: string;
}
