/**
 * Conditions that select the rows waiting for upload. A recording sets the row's change flag and clears `Is_Synced`. An
 * upload sets `Is_Synced` again, but leaves the change flag set.
 *
 * In tables without a change flag, store downloaded rows with `Is_Synced: true`. It defaults to false, so this device
 * would otherwise upload them.
 */
export const WAITING = {
  MedDelivery: 'Is_Changed = true AND Is_Synced = false',
  Res_Medications: 'Is_Res_Med_Changed = true AND Is_Synced = false',
  Med_Count_Log: 'Is_Changed = true AND Is_Synced = false',
  Schedule: 'Is_Changed = true AND Is_Synced = false',
  Vitals: 'Is_Synced = false',
  Heedwell: 'Is_Synced = false',
  RecycleBin: 'Is_Synced = false',
} as const;

interface Flagged {
  Is_Changed?: boolean;
  Is_Res_Med_Changed?: boolean;
  Is_Synced?: boolean;
}

/**
 * Whether the row has local changes that haven't been uploaded yet, as defined by `WAITING`. A download must not simply
 * overwrite such a row.
 */
export function isWaiting(row: Flagged | undefined): boolean {
  return row?.Is_Synced === false && (row.Is_Changed ?? row.Is_Res_Med_Changed ?? true);
}
