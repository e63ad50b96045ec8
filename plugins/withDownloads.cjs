const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins');

/** On Android 10 an app can write to the download folder only with this setting. */
module.exports = (config) =>
  withAndroidManifest(config, ({ modResults, ...rest }) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(modResults);
    application.$['android:requestLegacyExternalStorage'] = 'true';
    return { modResults, ...rest };
  });
