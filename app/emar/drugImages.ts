import { insertInDB } from '../database/accessLayer';
import { getMedImage, type MedicationImage } from '../network/restCalls';
import { getURL } from '../network/serverAddresses';
import { CONFIG } from '../shell/constants';

type Named = readonly (string | null | undefined)[];

interface WithPicture {
  Drug_ImageFilename?: string | null | undefined;
}

/** The pictures of these names; none when the picture service can't be reached. */
export async function getDrugImage(names: readonly string[]): Promise<MedicationImage[]> {
  const answer = await getMedImage(names, await getURL(CONFIG.URL_EndPoint));
  return answer.status ? Object.values(answer.medImg ?? {}) : [];
}

async function storePictures(names: Named): Promise<boolean> {
  const distinct = [...new Set(names.filter((name): name is string => Boolean(name)))];
  const pictures = distinct.length > 0 ? await getDrugImage(distinct) : [];
  return pictures.length === 0 || insertInDB('DrugImages', pictures, true);
}

/** Stores the pictures of the residents' drugs; missing pictures stop no download, a failed write does. */
export function insertDrugImage(
  residents: readonly { Res_Medications?: readonly WithPicture[] | null | undefined }[],
): Promise<boolean> {
  return storePictures(
    residents.flatMap((resident) =>
      (resident.Res_Medications ?? []).map((medication) => medication.Drug_ImageFilename),
    ),
  );
}

export function insertDrugImageEpoch(medications: readonly WithPicture[]): Promise<boolean> {
  return storePictures(medications.map((medication) => medication.Drug_ImageFilename));
}

export function insertDrugImageHashMD5Epoch(
  setups: readonly { Image_Hash_MD5?: string | null | undefined }[],
): Promise<boolean> {
  return storePictures(setups.map((setup) => setup.Image_Hash_MD5));
}
