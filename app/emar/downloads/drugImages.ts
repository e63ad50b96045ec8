import { insertInDB } from '../../database/accessLayer';
import { getMedImage, type MedicationImage } from '../../network/restCalls';
import { getURL } from '../../network/serverAddresses';
import { CONFIG } from '../../shell/constants';

interface WithPicture {
  Drug_ImageFilename?: string | null | undefined;
}
interface WithMedications {
  Res_Medications?: readonly WithPicture[] | null | undefined;
}
interface TreatmentPicture {
  Image_Hash_MD5?: string | null | undefined;
}

const distinct = (names: readonly (string | null | undefined)[]): string[] => [
  ...new Set(names.filter((name): name is string => Boolean(name))),
];

function getFormattedResMedicationsEpoch(medications: readonly WithPicture[]): string[] {
  return distinct(medications.map((medication) => medication.Drug_ImageFilename));
}

function getFormattedResMedications(residents: readonly WithMedications[]): string[] {
  return getFormattedResMedicationsEpoch(residents.flatMap((resident) => resident.Res_Medications ?? []));
}

function getFormattedTreatmentSetUpsEpoch(setups: readonly TreatmentPicture[]): string[] {
  return distinct(setups.map((setup) => setup.Image_Hash_MD5));
}

/** Downloads the pictures with these names. Returns an empty list if the picture service can't be reached. */
async function getDrugImage(names: readonly string[]): Promise<MedicationImage[]> {
  const answer = await getMedImage(names, await getURL(CONFIG.URL_EndPoint));
  return answer.status ? Object.values(answer.medImg ?? {}) : [];
}

async function storePictures(names: readonly string[]): Promise<boolean> {
  return insertInDB('DrugImages', await getDrugImage(names), true);
}

/**
 * Downloads and stores the pictures of the residents' drugs. Returns false only if the write fails, because missing
 * pictures don't matter.
 */
export function insertDrugImage(residents: readonly WithMedications[]): Promise<boolean> {
  return storePictures(getFormattedResMedications(residents));
}

export function insertDrugImageEpoch(medications: readonly WithPicture[]): Promise<boolean> {
  return storePictures(getFormattedResMedicationsEpoch(medications));
}

export function insertDrugImageHashMD5Epoch(setups: readonly TreatmentPicture[]): Promise<boolean> {
  return storePictures(getFormattedTreatmentSetUpsEpoch(setups));
}
