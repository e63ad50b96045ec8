const { mkdir, writeFile } = require('node:fs/promises');
const { join } = require('node:path');

const {
  AndroidConfig,
  CodeGenerator,
  withAndroidManifest,
  withAppDelegate,
  withDangerousMod,
} = require('expo/config-plugins');

const RULES = 'data_extraction_rules';
const DOMAINS = ['root', 'file', 'database', 'sharedpref', 'external'];

function rulesText() {
  const excluded = DOMAINS.map((domain) => `    <exclude domain="${domain}"/>\n`).join('');
  const ways = ['cloud-backup', 'device-transfer'].map((way) => `  <${way}>\n${excluded}  </${way}>\n`).join('');
  return `<?xml version="1.0" encoding="utf-8"?>\n<data-extraction-rules>\n${ways}</data-extraction-rules>\n`;
}

/** From Android 12 on `allowBackup` no longer keeps the files from a new device. */
function onAndroid(config) {
  const withRules = withDangerousMod(config, [
    'android',
    async (mod) => {
      const folder = join(mod.modRequest.platformProjectRoot, 'app/src/main/res/xml');
      await mkdir(folder, { recursive: true });
      await writeFile(join(folder, `${RULES}.xml`), rulesText());
      return mod;
    },
  ]);
  return withAndroidManifest(withRules, ({ modResults, ...rest }) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(modResults);
    application.$['android:dataExtractionRules'] = `@xml/${RULES}`;
    return { modResults, ...rest };
  });
}

/** The shift logs lie in the documents' folder itself. A mark on a folder holds for what is written into it later. */
const MARK_FOLDERS = `    let documents = URL.documentsDirectory
    for var folder in [documents, documents.appendingPathComponent("SQLite", isDirectory: true)] {
      var values = URLResourceValues()
      values.isExcludedFromBackup = true
      try? FileManager.default.createDirectory(at: folder, withIntermediateDirectories: true)
      try? folder.setResourceValues(values)
    }`;

function onIos(config) {
  return withAppDelegate(config, ({ modResults, ...rest }) => {
    const { contents } = CodeGenerator.mergeContents({
      tag: 'without-backup',
      src: modResults.contents,
      newSrc: MARK_FOLDERS,
      anchor: /let delegate = ReactNativeDelegate\(\)/,
      offset: 0,
      comment: '//',
    });
    return { modResults: { ...modResults, contents }, ...rest };
  });
}

/** Residents' data stays on the device: in no cloud, on no computer and on no other device. */
module.exports = (config) => onIos(onAndroid(config));
