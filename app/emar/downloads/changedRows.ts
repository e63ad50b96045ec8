import { readRows } from '../../database/accessLayer';
import type { DownloadBounds } from '../../network/downloadQueries';
import { isSameCode } from '../../shell/commonUtils';
import { readWall } from '../../shell/wallClock';
import type { DownloadedDelivery } from './deliveryFormatter';
import type { DownloadedMedication } from './residentFormatters';

/** Whether a value is set and differs from this provider's own. */
const isOther = (value: string | null | undefined, own: string): boolean => Boolean(value) && !isSameCode(value, own);

/**
 * Returns the changed orders that concern this provider. An order that a first download would leave out is ignored if
 * it's new. If it's already stored, it is still updated, because it has ended or is now passed by other providers.
 */
export async function ordersOfProvider(
  changed: readonly DownloadedMedication[],
  {
    recentDCStart,
    administeredBy,
    facilityID,
  }: Pick<DownloadBounds, 'recentDCStart' | 'administeredBy' | 'facilityID'>,
): Promise<{ orders: DownloadedMedication[]; hasNewOnes: boolean }> {
  const stored = await readRows('Res_Medications', {
    // Skip placeholders without a resident. They are created when a count is downloaded before its order.
    where: 'Res_Med_ID IN $0 AND Res_Number > 0',
    args: [changed.map(({ Res_Med_ID }) => Res_Med_ID ?? 0)],
    fields: { Res_Medications: ['Res_Med_ID', 'Admin_By', 'Is_Passed_Elsewhere'] },
  });
  const known = new Map<unknown, (typeof stored)[number]>(stored.map((order) => [order.Res_Med_ID, order]));
  // The server may have other names than the app for the two groups of providers. So a stored order keeps its group
  // until the server sends a different name.
  const isPassedElsewhere = ({ Res_Med_ID, Admin_By }: DownloadedMedication): boolean => {
    const before = known.get(Res_Med_ID);
    const isAsBefore = !Admin_By || isSameCode(Admin_By, before?.Admin_By);
    return before && isAsBefore ? before.Is_Passed_Elsewhere : isOther(Admin_By, administeredBy);
  };
  const isWanted = ({ Admin_By, Facility, End_Date_Future }: DownloadedMedication): boolean =>
    !isOther(Admin_By, administeredBy) &&
    !isOther(Facility, facilityID) &&
    !(readWall(End_Date_Future) < readWall(recentDCStart));
  const orders = changed.filter((order) => known.has(order.Res_Med_ID) || isWanted(order));
  return {
    orders: orders.map((order) => ({ ...order, Is_Passed_Elsewhere: isPassedElsewhere(order) })),
    hasNewOnes: orders.some(({ Res_Med_ID }) => !known.has(Res_Med_ID)),
  };
}

/** Returns the changed doses with their orders' IDs. Uses the stored ID if the server didn't send one. */
export async function withOrders(changed: readonly DownloadedDelivery[]): Promise<DownloadedDelivery[]> {
  const lost = changed.filter(({ Res_Med_ID }) => !Res_Med_ID);
  if (lost.length === 0) return [...changed];
  const stored = await readRows('MedDelivery', {
    where: 'UUID IN $0',
    args: [lost.map(({ UUID }) => UUID ?? '')],
    fields: { MedDelivery: ['UUID', 'Res_Med_ID'] },
  });
  const orderOf = new Map<unknown, number>(stored.map(({ UUID, Res_Med_ID }) => [UUID, Res_Med_ID]));
  return changed.map((dose) => ({ ...dose, Res_Med_ID: dose.Res_Med_ID || orderOf.get(dose.UUID) }));
}
