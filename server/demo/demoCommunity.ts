import type { CommunityFile } from '../community';
import type { Row, Table, Tables } from '../store';
import type { WallTime } from '../wallClock';
import { courtOrders } from './courtOrders';
import { MedicationPass } from './medicationPass';
import { courtEvents, MAPLE_COURT, MAPLE_GROVE, MAPLE_HILL, MAPLE_RIDGE, numbersOf, residentTables } from './residents';
import { type ServicesCommunity, servicesTables } from './services';
import { shiftEnd, shiftStart } from './servicesDay';
import { staffTables, USERS } from './staff';

function joined(...parts: readonly Tables[]): Tables {
  const tables: Partial<Record<Table, Row[]>> = {};
  for (const [table, rows] of parts.flatMap((part) => Object.entries(part))) {
    tables[table as Table] = [...(tables[table as Table] ?? []), ...rows];
  }
  return tables;
}

/** Formula that removes the "HH" that some of Maple Hill's barcodes have before the prescription number. */
const BARCODE_FORMULA = [
  "if (barCodeType == '1D') { return barcode_Value_sample.substring(2); }",
  'return singleBarcode.substring(2);',
].join('\r');

const COMPANIES: readonly Row[] = [
  {
    Code: 'MAIN',
    Name: 'Maple Court',
    TVX_Exclude_IL_Residents: true,
    Community_Settings: [{ Setting_Name: 'Setup_MedPass', Data_ob: { DisplayQtyDispensed_cb: true } }],
  },
  {
    Code: 'HILL',
    Name: 'Maple Hill',
    Weekly_Schedule: true,
    Time_Use_Military_Format: true,
    EMAR_Barcode_2D: true,
    EMAR_Barcode_2D_Type: 'Comma Delimited',
    EMAR_CycleFill_Days: 14,
    Community_Settings: [{ Setting_Name: 'EMAR_BarCode_Formula', Text1: BARCODE_FORMULA }],
  },
  {
    Code: 'GROVE',
    Name: 'Maple Grove',
    EMAR: false,
    Schedule_Order: 'Unit',
    Service_Mobile_ConfirmInBundle: true,
    PDA_ServiceClockOpt: 'ForceTimeToScheduled_AllowOverride',
  },
  {
    Code: 'RIDGE',
    Name: 'Maple Ridge',
    EMAR: false,
    Schedule_Order: 'Unit',
    Time_Use_Military_Format: true,
    PDA_ServiceClockOpt: 'ForceTimeToActual',
    Service_Unsched_RequireNote: true,
  },
];

function providers(now: WallTime): Tables {
  const [start, end] = [shiftStart(now).clock(), shiftEnd(now).clock()];
  const provider = (
    Med_Provider_ID: number,
    Name: string,
    Facility: string,
    residents: readonly number[],
    more: Row = {},
  ): Row => ({
    Med_Provider_ID,
    Name,
    Facility,
    Shift_Start: start,
    Shift_End: end,
    Res_Med_Providers: residents.map((Res_Number) => ({ Res_Number })),
    ...more,
  });
  const court = numbersOf(MAPLE_COURT);
  const west = court.slice(10, 14);
  const east = court.filter((resident) => !west.includes(resident));
  const hill = numbersOf(MAPLE_HILL);
  const meal = now.startOf();
  return {
    Med_Provider: [
      provider(1, 'East Wing', 'MAIN', east, { Units: '1A to 5B, 8A to 9A' }),
      provider(2, 'West Wing', 'MAIN', west, { Units: '6A to 7B' }),
      provider(3, 'Nurses', 'MAIN', court, { Is_a_Nurse: true }),
      provider(4, 'Hill House', 'HILL', hill, { Units: '11, 12' }),
      provider(5, 'Hill House, next shift', 'HILL', hill, { Shift_Start: end, Shift_End: start }),
    ],
    Med_Time_Code: [
      {
        Name: 'With a meal',
        Facility: 'MAIN',
        Time_Range_Begin_Alpha: meal.plusMinutes(-60).shortClock(),
        Time_Range_End_Alpha: meal.plusMinutes(120).shortClock(),
      },
    ],
    Service_Provider: [
      { Code: 'CARE', Name: 'care team', Facility: 'MAIN', Units: '1A to 9A' },
      { Code: 'HOUSE', Name: 'housekeeping', Facility: 'MAIN', Units: '1A to 9A' },
      { Code: 'GROVE', Name: 'grove team', Facility: 'GROVE', Units: '21 to 23' },
      { Code: 'RIDGE', Name: 'ridge team', Facility: 'RIDGE', Units: '31 to 33' },
      { Code: 'LINEN', Name: 'ridge housekeeping', Facility: 'RIDGE', Units: '31 to 33' },
    ].map((row) => ({ ...row, Shift_Begin_Time: start, Shift_End_Time: end })),
  };
}

const servicesCommunities: readonly ServicesCommunity[] = [
  { Facility: 'MAIN', provider: 'CARE', residents: numbersOf(MAPLE_COURT), special: 115, otherProvider: 'HOUSE' },
  { Facility: 'GROVE', provider: 'GROVE', residents: numbersOf(MAPLE_GROVE) },
  { Facility: 'RIDGE', provider: 'RIDGE', residents: numbersOf(MAPLE_RIDGE), special: 401, otherProvider: 'LINEN' },
];

function hillOrders(now: WallTime): MedicationPass {
  const pass = new MedicationPass(now, 2001);
  pass.due(pass.order(201, 'Levothyroxine 50 mcg tablet', 'Take 1 tablet on waking'), 5);
  pass.due(pass.order(202, 'Metformin 500 mg tablet', 'Take 1 tablet with a meal'), -90, 10);
  pass.due(pass.order(201, 'Vitamin B12 1000 mcg tablet', 'Take 1 tablet daily'), 5);
  return pass;
}

/** Creates a company with sample data for every screen. All times are relative to `now`. */
export function demoCommunity(now: WallTime): CommunityFile {
  return {
    company: 'MAPLE',
    users: USERS,
    held: { 2: 'E3', HOUSE: 'E3' },
    tables: joined(
      { Companies: COMPANIES },
      staffTables,
      residentTables(MAPLE_COURT, 'MAIN', now),
      residentTables(MAPLE_HILL, 'HILL', now),
      residentTables(MAPLE_GROVE, 'GROVE', now),
      residentTables(MAPLE_RIDGE, 'RIDGE', now),
      courtEvents(now),
      providers(now),
      courtOrders(now).tables(),
      hillOrders(now).tables(),
      ...servicesCommunities.map((community) => servicesTables(community, now)),
    ),
  };
}
