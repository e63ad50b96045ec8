const { AndroidConfig, withAndroidManifest, withInfoPlist } = require('expo/config-plugins');

const REASON = "VYN calls the community's own server in this network.";

/** A community's own server has no certificate: a device would refuse to call it. The cloud is called by https only. */
module.exports = (config) => {
  const onAndroid = withAndroidManifest(config, ({ modResults, ...rest }) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(modResults);
    application.$['android:usesCleartextTraffic'] = 'true';
    return { modResults, ...rest };
  });
  return withInfoPlist(onAndroid, ({ modResults, ...rest }) => {
    modResults.NSLocalNetworkUsageDescription = REASON;
    // Beside `NSAllowsLocalNetworking` iOS ignores this key, and refuses a name such as "tablet.lan".
    modResults.NSAppTransportSecurity = { NSAllowsArbitraryLoads: true };
    return { modResults, ...rest };
  });
};
