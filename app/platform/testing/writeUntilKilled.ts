import { DeviceFile } from '../deviceFile';
import { ObjectDatabase } from '../objectDatabase';
import { recordType } from '../recordType';
import { openConnection } from '../sqliteConnection.nodejs';

const Count = recordType({
  name: 'Count',
  primaryKey: 'UUID',
  fields: { UUID: 'text', Order: 'int', Remaining: 'float!', Most_Current: 'bool' },
});

/** Writes three rows per call, and prints the number of each completed call, until the process is killed. */
async function writeUntilKilled(place: string): Promise<void> {
  const database = await ObjectDatabase.open(await DeviceFile.open(await openConnection(place)), [Count], 1);
  for (let call = 1; ; call += 1) {
    await database.write((transaction) => {
      for (const part of ['a', 'b', 'c']) {
        transaction.create(Count, { UUID: `${call}${part}`, Order: call, Remaining: 0 });
      }
    });
    console.log(call);
  }
}

void writeUntilKilled(process.argv[2] ?? '');
