/**
 * Which rows wait for an upload. A recording sets its change flag and clears `Is_Synced`; the change flag is never taken
 * back, so that a row has been sent once `Is_Synced` is true.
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

/** A recording that the server doesn't have yet: no download and no deletion of the server's may touch it. */
export function isWaiting(row: Flagged | undefined): boolean {
  return (row?.Is_Changed === true || row?.Is_Res_Med_Changed === true) && row.Is_Synced === false;
}
