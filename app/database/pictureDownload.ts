import { DOWNLOAD_LIMIT } from '../network/listFilters';
import type { DownloadedPicture } from './picturesTable';
import { queryPicturesFromResident, storedEpoch } from './residentTable';
import { type Failure, failure, requestList } from './tableAccess';

const GetPictureDataForLoadedResidentsQuery = `
query listPictures($filters: Picture_List_Filters) {
  listPictures(filters: $filters) {
    totalCount
    results { Picture_ID Picture_B64 Picture_B64_FULL(size: "full") }
  }
}`;

function pictureFilter(numbers: readonly number[], epoch: number | undefined) {
  const tests: object[] = [{ Picture_ID: { values: numbers } }, { Relation_Type: { value: 'Resident' } }];
  if (epoch !== undefined) tests.push({ LastMod_Stamp: { condition: 'GREATER_THAN_OR_EQUAL_TO', value: epoch } });
  return { filters: { limit: DOWNLOAD_LIMIT, compoundAll: [{ all: tests }] } };
}

/** Downloads the photos of the stored residents. With `isSinceEpoch`, only those changed since the last download. */
export async function getPictureDataForLoadedResidents(
  isSinceEpoch = true,
): Promise<{ success: true; data: DownloadedPicture[] } | Failure> {
  const residents = await queryPicturesFromResident();
  const numbers = residents.success ? residents.data.map((resident) => resident.Picture_ID) : [];
  const answer = await requestList<DownloadedPicture>(
    'PicturesTable: performGraphQLFetch',
    GetPictureDataForLoadedResidentsQuery,
    pictureFilter(numbers, isSinceEpoch ? await storedEpoch() : undefined),
    'listPictures',
  );
  if ('errors' in answer) return failure(answer.errors);
  return 'failure' in answer ? failure(answer.failure) : { success: true, data: answer.rows };
}
