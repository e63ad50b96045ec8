import { type Tables, textOf } from '../store';
import { type Basis, OPEN_END } from './basis';

export function residentDefaults(basis: Basis): Tables {
  const moved = new Set(basis.rows('Unit_History').map((row) => textOf(row.Res_Number)));
  const others = basis.residents.filter((row) => !moved.has(textOf(row.Res_Number)));
  const { longAgo } = basis;
  const living = { Current_Living: true, Move_In: longAgo, Start_Date: longAgo, End_Date_Future: OPEN_END };
  return {
    Resident: basis.residents,
    Picture: basis.rows('Picture').map((row) => ({ Relation_Type: 'Resident', ...row })),
    // Every resident needs a row here, because the device hides residents who never moved in.
    Unit_History: [
      ...basis.ofResidents('Unit_History', living),
      ...others.map(({ Res_Number, Facility, Unit_Number }) => ({
        ...living,
        Res_Number,
        Facility,
        Unit_Number,
        Product_Type: 'AL',
      })),
    ],
    Allergies: basis.ofResidents('Allergies', { Status: 'Active', End_Date_Future: OPEN_END }),
    Res_Contacts: basis.ofResidents('Res_Contacts', { Priority: 1 }),
    Res_COVID_Tracker: basis.ofResidents('Res_COVID_Tracker'),
    Res_Diagnosis: basis.ofResidents('Res_Diagnosis', { Rank: 1 }),
    Res_Leave_of_Absence: basis.ofResidents('Res_Leave_of_Absence'),
    Res_Med_Professionals: basis.ofResidents('Res_Med_Professionals', { Rank: 1 }),
    Res_Pharmacy: basis.ofResidents('Res_Pharmacy', { Rank: 1 }),
  };
}
