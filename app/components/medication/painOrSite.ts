export type PainOrSite = 'Record_Pain_Scale' | 'Record_Site';

const NAMES = { Record_Pain_Scale: 'Pain Scale', Record_Site: 'Site Key' } as const;

/** The titles of the pain scale and the site key, as far as they are needed, in this order. */
export function keyNames(painOrSite: readonly PainOrSite[]): string[] {
  return (['Record_Pain_Scale', 'Record_Site'] as const)
    .filter((item) => painOrSite.includes(item))
    .map((item) => NAMES[item]);
}
