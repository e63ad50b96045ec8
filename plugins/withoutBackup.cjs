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

/** Since Android 12, `"allowBackup": false` alone no longer stops the transfer of the files to a new device. */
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

/** Excludes the documents folder, which has the shift logs, and the database. That includes files written later. */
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

/** Keeps residents' data on the device: no backup to a cloud or a computer, and no transfer to another device. */
module.exports = (config) => onIos(onAndroid(config));
