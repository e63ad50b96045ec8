const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins');

/** Android 10 lets an app write into the download folder only so. */
module.exports = (config) =>
  withAndroidManifest(config, ({ modResults, ...rest }) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(modResults);
    application.$['android:requestLegacyExternalStorage'] = 'true';
    return { modResults, ...rest };
  });
