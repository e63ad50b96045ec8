import { type Row, type Table, type Tables, textOf } from '../store';
import type { WallTime } from '../wallClock';
import { COMPANY_SETTINGS } from './companySettings';

/** End date for anything open-ended. It can't be empty, because the device requests rows that end today or later. */
export const OPEN_END = '01/01/2099';
export const WHOLE_DAY = '12:00 AM';

/** Holds the given rows, with communities and residents already completed. All other rows belong to one of these. */
export class Basis {
  readonly companies: readonly Row[];
  readonly residents: readonly Row[];
  readonly longAgo: string;
  private readonly communityOf: ReadonlyMap<string, unknown>;

  constructor(
    private readonly given: Tables,
    { company, zoneCode }: { company: string; zoneCode: string },
    now: WallTime,
  ) {
    this.longAgo = now.plusDays(-400).date();
    const companies = given.Companies ?? [{ Code: 'MAIN', Name: company }];
    this.companies = companies.map((row) => ({ ...COMPANY_SETTINGS, TimeZone: zoneCode, ...row }));
    this.residents = this.rows('Resident').map((row) => ({
      Facility: this.companies[0]?.Code,
      Sort_Name: [row.Last_Name, row.First_Name].map(textOf).filter(Boolean).join(', '),
      Admit_Date: this.longAgo,
      Discharge_Date_Future: textOf(row.Discharge_Date) || OPEN_END,
      ...row,
    }));
    this.communityOf = new Map(this.residents.map((row) => [textOf(row.Res_Number), row.Facility]));
  }

  rows(table: Table): readonly Row[] {
    return this.given[table] ?? [];
  }

  /** Assigns the row to its resident's community, unless it already has one. */
  readonly inCommunity = (row: Row): Row => ({
    Facility: this.communityOf.get(textOf(row.Res_Number)) ?? this.companies[0]?.Code,
    ...row,
  });

  ofResidents(table: Table, usual: Row = {}): Row[] {
    return this.rows(table).map((row) => this.inCommunity({ ...usual, ...row }));
  }

  /** Returns the given rows or, if the table is missing, one default row for each community. */
  ofCommunities(table: Table, usual: Row): Row[] {
    const rows = this.given[table] ?? this.companies.map(({ Code }) => ({ ...usual, Facility: Code }));
    return rows.map(this.inCommunity);
  }
}
