import { processValues } from '../../shell/processValues';
import { OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import { SECTION_LIST_TITLES } from '../../shell/texts/servicesTexts';
import { isMeasured } from '../clocks/clockMinutes';
import { NO_RECORD_ITEMS } from '../record/recordItems';
import { withRecordedRow } from '../schedule/serviceRows';
import type { BundleTotals, ClockOption, ServiceItem, ServiceRecord, ServiceSection } from '../servicesContracts';

const { SERVICES, PRNs } = SECTION_LIST_TITLES;

/** Builds the sections of a resident's list: services, then plans for as-needed (PRN) ones. Omits empty sections. */
export function sectionsOf(services: readonly ServiceItem[], plans: readonly ServiceItem[]): ServiceSection[] {
  const sections = [
    { title: SERVICES, data: services },
    { title: PRNs, data: plans },
  ];
  return sections.filter(({ data }) => data.length > 0);
}

const dataOf = (sections: readonly ServiceSection[], title: string): readonly ServiceItem[] =>
  sections.find((section) => section.title === title)?.data ?? [];

/** Shows a recorded service in the services section. */
export function withRecorded(sections: readonly ServiceSection[], recorded: ServiceItem): ServiceSection[] {
  return sectionsOf(withRecordedRow(dataOf(sections, SERVICES), recorded), dataOf(sections, PRNs));
}

type BundleEntry = ServiceItem & ServiceRecord;

/** Whether the service was recorded during this visit and hasn't been stored yet. */
const isBundleEntry = (service: ServiceItem): service is BundleEntry =>
  service.Completed === true && service.isStoredInDatabaseAndIsConfirmed === false;

export function bundleEntries(sections: readonly ServiceSection[]): BundleEntry[] {
  return dataOf(sections, SERVICES).filter(isBundleEntry);
}

/** Replaces the entries that have changed, matched by `UUID`. */
export function withChangedEntries(
  sections: readonly ServiceSection[],
  changed: readonly ServiceRecord[],
): ServiceSection[] {
  const entryOf = new Map(changed.map((entry) => [entry.UUID, entry]));
  const services = dataOf(sections, SERVICES).map((service) => entryOf.get(service.UUID ?? '') ?? service);
  return sectionsOf(services, dataOf(sections, PRNs));
}

/**
 * Whether the service is read-only in a bundle because it was stored before this visit. If services are ordered by
 * date, it can still be changed.
 */
export function isClosedToBundle(service: ServiceItem): boolean {
  return service.isStoredInDatabaseAndIsConfirmed === true && !processValues.Schedule_Order?.includes('Date');
}

const isConfirmed = ({ Service_Type, Canceled_Code }: ServiceRecord): boolean =>
  Service_Type !== OBSERVATION_NOTE && !Canceled_Code;

/**
 * Finalizes an entry before the visit is totaled. Uses the planned minutes if none were recorded, and clears the
 * readings of a canceled service.
 */
export function settledEntry(entry: BundleEntry): BundleEntry {
  if (entry.Canceled_Code) return { ...entry, ...NO_RECORD_ITEMS };
  const minutes = isConfirmed(entry) && entry.Minutes_of_Service_Actual === 0 ? entry.Minutes_Service : undefined;
  return minutes ? { ...entry, Minutes_of_Service_Actual: minutes } : entry;
}

const sumOf = (entries: readonly ServiceRecord[], field: 'Minutes_Service' | 'Minutes_of_Service_Actual'): number =>
  entries.reduce((sum, entry) => sum + (entry[field] ?? 0), 0);

/** Calculates the number of services and the total minutes of a visit. Expects entries returned by `settledEntry`. */
export function bundleTotals(
  entries: readonly ServiceRecord[],
  clockOption: ClockOption,
): Omit<BundleTotals, 'residentName' | 'startTime'> {
  const confirmed = entries.filter(isConfirmed);
  const cancelled = entries.filter((entry) => Boolean(entry.Canceled_Code));
  const notes = entries.filter((entry) => Boolean(entry.H4L_Type));
  const confirmedServiceMinutes = sumOf(confirmed, 'Minutes_of_Service_Actual');
  // If the planned minutes are used, attempts at canceled services don't add to the total.
  const attempted = isMeasured(clockOption) ? sumOf(cancelled, 'Minutes_of_Service_Actual') : 0;
  return {
    completedServiceCount: confirmed.length,
    confirmedServiceMinutes,
    totalServiceMinutes: confirmedServiceMinutes + attempted,
    confirmedScheduleList: confirmed,
    cancelledServiceCount: cancelled.length,
    cancelledScheduledMinutes: sumOf(cancelled, 'Minutes_Service'),
    cancelledMinutes: 0,
    cancelledServiceList: cancelled,
    h4LServiceCount: notes.length,
    h4lScheduleList: notes,
  };
}
