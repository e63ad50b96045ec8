import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import ts from 'typescript';

const FOLDER = join(import.meta.dirname, 'native');
const COMPILED = { target: ts.ScriptTarget.ES2022, module: ts.ModuleKind.CommonJS };

/** Bundles the files of the native side into one script, because the devices' engine can't load modules. */
export function nativeSide(): string {
  // Skip files that a Mac adds to folders, such as `.DS_Store`.
  const names = readdirSync(FOLDER).filter((name) => name.endsWith('.ts'));
  const files = names.map((name) => {
    const code = ts.transpileModule(readFileSync(join(FOLDER, name), 'utf8'), { compilerOptions: COMPILED }).outputText;
    return `${JSON.stringify(`./${name.replace('.ts', '')}`)}: (exports, require) => {${code}}`;
  });
  return `(() => {
    const files = {${files.join(',')}};
    const loaded = {};
    const load = (name) => {
      if (!loaded[name]) files[name]((loaded[name] = {}), load);
      return loaded[name];
    };
    load('./main');
  })()`;
}
