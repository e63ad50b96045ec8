/** A row under the server's own field names. */
export type Row = Record<string, unknown>;

/** A plain value as text, an empty one for anything else. */
export function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : '';
}

/** Which field identifies a row of a table. */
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

/** All rows in memory. Every change carries the server's own stamp in whole seconds, which never goes back. */
export class Store {
  private readonly tables = new Map<Table, Map<string, Row>>();
  private lastStamp = 0;

  constructor(rows: Partial<Record<Table, readonly Row[]>>) {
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
    return this.tables.get(table)?.get(String(key));
  }

  /** Adds a row or changes the given fields of the stored one. */
  put(table: Table, row: Row): Row {
    const key = String(row[KEYS[table]]);
    const rows = this.tables.get(table) ?? new Map<string, Row>();
    const stored = { ...rows.get(key), ...row, LastMod_Stamp: this.stamp() };
    rows.set(key, stored);
    this.tables.set(table, rows);
    return stored;
  }

  /** A row that isn't there is gone already. */
  remove(table: Table, key: unknown): void {
    if (this.tables.get(table)?.delete(String(key))) {
      const Sequence_Num = this.nextNumber('DeleteKeys_Exch_Sync');
      this.put('DeleteKeys_Exch_Sync', { Sequence_Num, Table_Name: table, Key_Value: String(key) });
    }
  }

  nextNumber(table: Table): number {
    return 1 + Math.max(0, ...this.rows(table).map((row) => Number(row[KEYS[table]]) || 0));
  }
}
