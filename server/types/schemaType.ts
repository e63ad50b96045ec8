import type { Table } from '../store';

/** Default values for empty fields, keyed by kind. They are null only where the device can handle it. */
export const EMPTY = { Text: '', Number: 0, Flag: false, JSON: null } as const;

/** Type of the GraphQL schema. Its plain fields are listed by the kind of their values. */
export interface SchemaType extends Partial<Record<keyof typeof EMPTY, string>> {
  /** Table where its rows are stored, if it has one. */
  table?: Table;
  /** Queries that list its rows. */
  lists?: readonly string[];
  /** Fields that return other types, as schema text. */
  nested?: string;
}
