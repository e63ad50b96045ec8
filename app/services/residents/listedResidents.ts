import type { ResidentPictureRow, ResidentRow } from '../../database/types/residentTypes';
import type { ListedResident } from '../servicesContracts';

type Named = Pick<ResidentRow, 'First_Name' | 'Last_Name'>;

/** Returns a name such as "Oakley, Ruth". If one part is missing, the other keeps its comma or leading space. */
function listName({ First_Name, Last_Name }: Named): string {
  return (Last_Name && `${Last_Name},`) + (First_Name && ` ${First_Name}`);
}

/** Adds the names and pictures that the pickers and the grid show. Keeps the order of the residents. */
export function listedResidents(
  residents: readonly ResidentRow[],
  pictures: readonly ResidentPictureRow[],
): ListedResident[] {
  const pictureOf = new Map(pictures.map((picture) => [picture.Picture_Id, picture]));
  return residents.map((resident) => {
    const picture = pictureOf.get(resident.Picture_ID);
    return {
      ...resident,
      name: listName(resident),
      Picture_Data: picture?.Picture_Data ?? '',
      Picture_B64_FULL: picture?.Picture_B64_FULL ?? '',
      Photo_Icons_Info: resident.Picture_ID ? resident.Photo_Icons_Info : '',
    };
  });
}
