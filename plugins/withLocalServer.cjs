const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins');

/** A community's own server has no certificate: Android would refuse to call it. The cloud is called by https only. */
module.exports = (config) =>
  withAndroidManifest(config, ({ modResults, ...rest }) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(modResults);
    application.$['android:usesCleartextTraffic'] = 'true';
    return { modResults, ...rest };
  });
