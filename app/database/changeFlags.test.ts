import { expect, it } from 'vitest';

import { getDataDB, insertInDB } from './accessLayer';
import { isWaiting, WAITING } from './changeFlags';
import { recordTypeNamed, type TableInput } from './databaseOption';
import { serverRow } from './serverRow';

type WaitingTable = keyof typeof WAITING;

/** Fields without a default. */
const QUANTITIES = {
  ...{ Specific_Quantity: 0, Last_Received_Qty: 0, Adjust_Qty: 0, Qty_Dispensed: 0, Actual_Remaining: 0 },
  ...{ Qty_Remaining: 0, Previous_Remaining: 0, Entered_Remaining: 0 },
};
const FLAGS = [true, false].flatMap((Is_Synced) =>
  [true, false].map((isChanged) => ({ Is_Synced, Is_Changed: isChanged, Is_Res_Med_Changed: isChanged })),
);

it.each(Object.keys(WAITING) as WaitingTable[])('isWaiting selects the same rows of %s as WAITING', async (table) => {
  const type = recordTypeNamed(table);
  const rows = FLAGS.map((flags, number) =>
    serverRow(type, { ...QUANTITIES, ...flags, [type.primaryKey]: number + 1 }),
  );
  await insertInDB(table, rows as TableInput<WaitingTable>[]);
  const { data: waiting } = await getDataDB(table, { where: WAITING[table] });
  expect(waiting.length).toBeGreaterThan(0);
  expect((await getDataDB(table)).data.filter(isWaiting)).toEqual(waiting);
});
