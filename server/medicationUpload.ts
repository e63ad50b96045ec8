import { withTimes } from './doseTimes';
import { updateLastPass } from './lastPass';
import { KEYS, type Row, type Table } from './store';
import { MEDICATION_FORMS, readUpload } from './wireForms';
import type { World } from './world';

/**
 * Saves a note, unless an identical one is already stored. Notes have no id, so a duplicate must be a retry after a
 * lost response.
 */
function saveNote({ store }: World, note: Row): void {
  const known = store.rowsWith('Heedwell', 'Res_Number', note.Res_Number);
  const isKnown = known.some((other) => Object.keys(note).every((field) => other[field] === note[field]));
  if (!isKnown) store.put('Heedwell', note);
}

/**
 * Saves the records, except refills without an order and those that a test wants to be refused. Returns which ones were
 * saved.
 */
function save(world: World, table: Table, records: readonly Row[], toRow = (record: Row): Row => record) {
  return records.map((record) => {
    const PK = record[KEYS[table]];
    const isKnown = table !== 'Res_Medications' || world.store.get(table, PK) !== undefined;
    const saved = !world.refused.delete(String(PK)) && isKnown;
    if (saved) world.store.put(table, toRow(record));
    return { PK, saved };
  });
}

/** Saves the doses and assigns a number to each new one. Then updates their orders' fields about the last dose. */
function saveDoses(world: World, doses: readonly Row[]) {
  const { store } = world;
  const numberOf = (dose: Row): unknown =>
    store.get('Med_Delivery', dose.UUID)?.Med_Delivery_ID ?? world.newDoseNumber();
  const saved = save(world, 'Med_Delivery', doses, (dose) => withTimes({ Med_Delivery_ID: numberOf(dose), ...dose }));
  for (const id of new Set(doses.map((dose) => dose.Res_Med_ID))) updateLastPass(store, id);
  return saved;
}

export function uploadMedicationPass(world: World, body: Row) {
  const { store } = world;
  const upload = readUpload(body, MEDICATION_FORMS);
  save(world, 'Res_Vitals', upload.vitalsUploadData);
  for (const note of upload.heedwellUploadData) saveNote(world, note);
  save(world, 'Med_Provider_Sched_Log', upload.medProviderScheduleLog);
  return {
    message: 'success',
    data: {
      Med_Delivery: saveDoses(world, upload.medDeliveryUploadData),
      Res_Medications: save(world, 'Res_Medications', upload.resMedicationsUploadData),
      Med_Count_Log: save(world, 'Med_Count_Log', upload.medCountLogData),
      epochTime: store.stamp(),
    },
  };
}
