import { serverRows } from './serverRow';
import { type Failure, failure, type SingleAnswer, storeAll, withDatabase, type WriteAnswer } from './tableAccess';
import { type ResidentPictureRow, ResidentPictureSchema } from './types/residentTypes';

const TAG = 'PicturesTable: ';

interface DownloadedPicture {
  Picture_ID: number;
  Picture_B64?: string | null;
  Picture_B64_FULL?: string | null;
}

export function insertIntoPictureTable(pictures: readonly DownloadedPicture[]): Promise<WriteAnswer> {
  const rows = pictures.map(({ Picture_ID, Picture_B64, Picture_B64_FULL }) => ({
    Picture_Id: Picture_ID,
    Picture_Data: Picture_B64,
    Picture_B64_FULL,
  }));
  return storeAll(`${TAG}insertIntoPictureTable`, ResidentPictureSchema, serverRows(ResidentPictureSchema, rows));
}

export type PictureAnswer = { success: true; data: string; Picture_B64_FULL: string } | Failure;

export function queryResidentPictureData(pictureId: number): Promise<PictureAnswer> {
  return withDatabase<PictureAnswer>(
    `${TAG}queryResidentPictureData`,
    async (database) => {
      const [picture] = await database.read(ResidentPictureSchema, { where: 'Picture_Id = $0', args: [pictureId] });
      return picture
        ? { success: true, data: picture.Picture_Data, Picture_B64_FULL: picture.Picture_B64_FULL }
        : failure('No picture data found');
    },
    failure,
  );
}

export function queryResidentPictureListData(
  residents: readonly { Picture_ID: number }[],
): Promise<SingleAnswer<ResidentPictureRow[]>> {
  return withDatabase<SingleAnswer<ResidentPictureRow[]>>(
    `${TAG}queryResidentPictureListData`,
    async (database) => {
      if (residents.length === 0) return failure('no residents');
      const numbers = residents.map((resident) => resident.Picture_ID);
      const data = await database.read(ResidentPictureSchema, { where: 'Picture_Id IN $0', args: [numbers] });
      return { success: true, data };
    },
    failure,
  );
}
