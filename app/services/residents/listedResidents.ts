import type { ResidentPictureRow, ResidentRow } from '../../database/types/residentTypes';
import type { ListedResident } from '../servicesContracts';

type Named = Pick<ResidentRow, 'First_Name' | 'Last_Name'>;

/** Returns "Oakley, Ruth". If one of the names is missing, the other keeps its comma or space. */
function listName({ First_Name, Last_Name }: Named): string {
  return (Last_Name && `${Last_Name},`) + (First_Name && ` ${First_Name}`);
}

/** Prepares residents for the pickers and the grid, in the given order. */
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
