const RIGHTS = {
  medicationPass: 'Vyncourt/EMAR',
  changeTime: 'EMAR/Medication Pass: Change Administration Time',
  services: 'Vyncourt/Services',
  unlock: 'EMAR/Medication Pass/Unlock or Discard Mobile Session',
  withoutResidentInfo: 'Vyncourt/Exclude Resident Information',
} as const;

export function rightsText(...rights: readonly (keyof typeof RIGHTS)[]): string {
  return rights.map((right) => RIGHTS[right]).join('\r');
}
