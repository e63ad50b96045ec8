/** Row with the server's own field names. */
export type Row = Record<string, unknown>;

/** Converts a number or boolean to a string, and anything that isn't a primitive value to an empty string. */
export function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : '';
}

/** Name of each table's primary key. */
export const KEYS = {
  Allergies: 'Unique_ID',
  ChoiceList: 'Unique_ID',
  Companies: 'Code',
  DrugImages: 'FileName',
  Employee: 'ID',
  Employee_Companies: 'Unique_ID',
  HandHeld_Session: 'Session_ID',
  Heedwell: 'UUID',
  Med_Count_Log: 'UUID',
  Med_Delivery: 'UUID',
  Med_Provider: 'Med_Provider_ID',
  Med_Provider_Sched_Log: 'UUID',
  Med_Provider_Schedule: 'Med_Prov_Sched_ID',
  Med_Time_Code: 'Unique_ID',
  Medication_Treatment_Setup: 'Unique_ID',
  Picture: 'Picture_ID',
  Resident: 'Res_Number',
  Res_Contacts: 'Unique_ID',
  Res_COVID_Tracker: 'ID',
  Res_Diagnosis: 'Unique_ID',
  Res_Leave_of_Absence: 'Unique_ID',
  Res_Med_Professionals: 'Unique_ID',
  Res_Medications: 'Res_Med_ID',
  Res_Pharmacy: 'Unique_ID',
  Res_Vitals: 'Res_Vitals_UUID',
  Schedule: 'UUID',
  Schedule_Status: 'Unique_ID',
  Security_Groups: 'Security_Group_ID',
  Service_Cancel_Reason: 'Unique_ID',
  Service_Plan: 'Service_Plan_ID',
  Service_Provider: 'Code',
  Service_Type: 'Unique_ID',
  Unit_History: 'Unique_ID',
  DeleteKeys_Exch_Sync: 'Sequence_Num',
} as const;

export type Table = keyof typeof KEYS;
export type Tables = Partial<Record<Table, readonly Row[]>>;

export function isTable(name: string): name is Table {
  return Object.hasOwn(KEYS, name);
}

/** In-memory database. Every change gets a stamp: the server's time in whole seconds, which never decreases. */
export class Store {
  private readonly tables = new Map<Table, Map<string, Row>>();
  /** Rows by value, for each table and field. Invalidated when the table changes. */
  private readonly indexes = new Map<Table, Map<string, Map<string, Row[]>>>();
  private readonly lastNumbers = new Map<Table, number>();
  private lastStamp = 0;

  constructor(rows: Tables) {
    for (const [table, list] of Object.entries(rows)) {
      for (const row of list) this.put(table as Table, row);
    }
  }

  stamp(): number {
    this.lastStamp = Math.max(this.lastStamp, Math.floor(Date.now() / 1000));
    return this.lastStamp;
  }

  rows(table: Table): Row[] {
    return [...(this.tables.get(table)?.values() ?? [])];
  }

  get(table: Table, key: unknown): Row | undefined {
    return this.tables.get(table)?.get(textOf(key));
  }

  /** Returns the rows that have this value in a field. 7 and "7" count as the same value. */
  rowsWith(table: Table, field: string, value: unknown): readonly Row[] {
    const indexes = this.indexes.get(table) ?? new Map<string, Map<string, Row[]>>();
    this.indexes.set(table, indexes);
    let index = indexes.get(field);
    if (!index) {
      index = Map.groupBy(this.tables.get(table)?.values() ?? [], (row) => textOf(row[field]));
      indexes.set(field, index);
    }
    return index.get(textOf(value)) ?? [];
  }

  /** Updates the given fields of the row with the same key, or adds a new row. Generates the key if it is missing. */
  put(table: Table, row: Row): Row {
    const field = KEYS[table];
    const key = row[field] ?? this.newKey(table);
    const rows = this.tables.get(table) ?? new Map<string, Row>();
    const stored = { ...rows.get(textOf(key)), ...row, [field]: key, LastMod_Stamp: this.stamp() };
    rows.set(textOf(key), stored);
    this.tables.set(table, rows);
    this.indexes.delete(table);
    this.lastNumbers.set(table, Math.max(this.lastNumbers.get(table) ?? 0, Number(key) || 0));
    return stored;
  }

  /** Deletes a row. No-op if it doesn't exist. */
  remove(table: Table, key: unknown): void {
    if (this.tables.get(table)?.delete(textOf(key))) {
      this.indexes.delete(table);
      this.put('DeleteKeys_Exch_Sync', { Table_Name: table, Key_Value: textOf(key) });
    }
  }

  private newKey(table: Table): string | number {
    const number = (this.lastNumbers.get(table) ?? 0) + 1;
    this.lastNumbers.set(table, number);
    if (KEYS[table].endsWith('UUID')) return number.toString(16).toUpperCase().padStart(32, '0');
    return ['ID', 'Code', 'FileName'].includes(KEYS[table]) ? String(number) : number;
  }
}
