export type PainOrSite = 'Record_Pain_Scale' | 'Record_Site';

const NAMES = { Record_Pain_Scale: 'Pain Scale', Record_Site: 'Site Key' } as const;

/** The keys by name, the pain scale first. */
export function keyNames(painOrSite: readonly PainOrSite[]): string[] {
  return (['Record_Pain_Scale', 'Record_Site'] as const)
    .filter((item) => painOrSite.includes(item))
    .map((item) => NAMES[item]);
}
