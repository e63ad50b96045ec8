import type { DeviceFile, Statement } from './deviceFile';
import { deviceFile } from './installation';

const SCHEMA = 'CREATE TABLE IF NOT EXISTS setting (name TEXT PRIMARY KEY, value TEXT NOT NULL)';

let loaded: Promise<{ file: DeviceFile; texts: Map<string, string> }> | undefined;

/** Loads all texts from the device's file on first use. After that, they are read from memory. */
function store(): NonNullable<typeof loaded> {
  loaded ??= (async () => {
    const file = await deviceFile();
    await file.commit([[SCHEMA, []]]);
    const rows = await file.query<{ name: string; value: string }>('SELECT name, value FROM setting');
    return { file, texts: new Map(rows.map(({ name, value }) => [name, value])) };
  })().catch((error: unknown) => {
    loaded = undefined;
    throw error;
  });
  return loaded;
}

export async function readText(name: string): Promise<string | null> {
  return (await store()).texts.get(name) ?? null;
}

type Changes = Readonly<Record<string, string | null>>;

/** Changes the texts in memory but not in the file. The changes are lost when the app exits. */
export async function holdTexts(changes: Changes): Promise<void> {
  const { texts } = await store();
  for (const [name, value] of Object.entries(changes)) {
    if (value === null) texts.delete(name);
    else texts.set(name, value);
  }
}

/** Stores all changes in one transaction. A null deletes the text. */
export async function writeTexts(changes: Changes): Promise<void> {
  const { file } = await store();
  await file.commit(
    Object.entries(changes).map(([name, value]): Statement =>
      value === null
        ? ['DELETE FROM setting WHERE name = ?', [name]]
        : ['INSERT OR REPLACE INTO setting (name, value) VALUES (?, ?)', [name, value]],
    ),
  );
  await holdTexts(changes);
}

/** Deletes all texts except the named ones. */
export async function keepOnlyTexts(kept: readonly string[]): Promise<void> {
  const { file, texts } = await store();
  const removed = [...texts.keys()].filter((name) => !kept.includes(name));
  await writeTexts(Object.fromEntries(removed.map((name) => [name, null])));
  await file.forgetDeleted();
}
