export type PainOrSite = 'Record_Pain_Scale' | 'Record_Site';

const NAMES = { Record_Pain_Scale: 'Pain Scale', Record_Site: 'Site Key' } as const;

/** Returns the titles of the legends that are needed, with the pain scale first. */
export function keyNames(painOrSite: readonly PainOrSite[]): string[] {
  return (['Record_Pain_Scale', 'Record_Site'] as const)
    .filter((item) => painOrSite.includes(item))
    .map((item) => NAMES[item]);
}
