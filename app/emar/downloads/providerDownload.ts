import { insertInDB } from '../../database/accessLayer';
import type { TableInput } from '../../database/databaseOption';
import { serverRow } from '../../database/serverRow';
import { ResMedProviderSchema, TimeCodesSchema } from '../../database/types/medicationTypes';
import { getMedProviderList, getMedTimeCodes } from '../../network/graphqlCalls';
import type { AnsweredList } from '../../network/wholeList';
import { isSameCode } from '../../shell/commonUtils';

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

/**
 * Normalizes `Facility` to the session's spelling, because rows are looked up by it and the server may vary the case.
 */
function ofCommunity<Row extends { readonly Facility?: string | null | undefined }>(row: Row, id: string): Row {
  return isSameCode(row.Facility, id) ? { ...row, Facility: id } : row;
}

/** Downloads the community's medication providers, or only those with the given IDs. */
export async function downloadProviders(
  communityId: string,
  ids: readonly number[] = [],
): Promise<{ success: boolean; data: DownloadedProvider[] }> {
  const answer = await getMedProviderList<DownloadedProvider>(communityId, ids);
  return { ...answer, data: answer.data.map((row) => ofCommunity(serverRow(ResMedProviderSchema, row), communityId)) };
}

export function insertProviderInLocalDB(providers: readonly DownloadedProvider[]): Promise<boolean> {
  return insertInDB('Res_Med_Provider', providerWithResident(providers), true);
}

/**
 * Downloads the community's medication providers and the names of its pass times. Without these names, doses would be
 * due at the wrong times. The providers are stored last, because both lists are downloaded again as long as there are
 * no providers.
 */
export async function providerListUpdate(facilityCode: string): Promise<boolean> {
  const timeCodes = await getMedTimeCodes(facilityCode);
  if (!timeCodes.success) return false;
  const providers = await downloadProviders(facilityCode);
  if (!providers.success) return false;
  const codes = timeCodes.data.map((row) => ofCommunity(serverRow(TimeCodesSchema, row), facilityCode));
  return (await insertInDB('Med_Time_Code', codes, true)) && insertProviderInLocalDB(providers.data);
}
