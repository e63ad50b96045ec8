import { insertInDB } from '../../database/accessLayer';
import type { TableInput } from '../../database/databaseOption';
import { getMedProviderList, getMedTimeCodes } from '../../network/serviceCalls';
import type { AnsweredList } from '../../network/wholeList';

/** A medication provider as the server sends it, with the residents assigned to it. */
export type DownloadedProvider = Omit<TableInput<'Res_Med_Provider'>, 'ResMedProvider'> & {
  Med_Provider_ID: number;
  Res_Med_Providers?: AnsweredList<{ Res_Number: number | string }> | null;
};
export type ProviderWithResidents = TableInput<'Res_Med_Provider'> & {
  Med_Provider_ID: number;
  ResMedProvider: string;
};

export function getResidentList(assignments: DownloadedProvider['Res_Med_Providers']): number[] {
  return (assignments?.results ?? []).map(({ Res_Number }) => Number(Res_Number));
}

export function providerWithResident(providers: readonly DownloadedProvider[]): ProviderWithResidents[] {
  return providers.map(({ Res_Med_Providers, ...provider }) => ({
    ...provider,
    ResMedProvider: JSON.stringify(getResidentList(Res_Med_Providers)),
  }));
}

export function insertProviderInLocalDB(providers: readonly DownloadedProvider[]): Promise<boolean> {
  return insertInDB('Res_Med_Provider', providerWithResident(providers), true);
}

/**
 * Brings the community's medication providers and the names of its pass times, without which doses would be due at other
 * times. The providers are stored last: as long as there are none, both are asked for again.
 */
export async function providerListUpdate(facilityCode: string): Promise<boolean> {
  const timeCodes = await getMedTimeCodes(facilityCode);
  if (!timeCodes.success) return false;
  const providers = await getMedProviderList<DownloadedProvider>(facilityCode);
  if (!providers.success) return false;
  return (await insertInDB('Med_Time_Code', timeCodes.data, true)) && insertProviderInLocalDB(providers.data);
}
