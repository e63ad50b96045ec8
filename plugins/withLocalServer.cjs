const { AndroidConfig, withAndroidManifest, withInfoPlist } = require('expo/config-plugins');

const REASON = "VYN connects to your community's own server on this network.";

/** Allows calls without encryption, since a community's own server has no certificate. The cloud is called by https. */
module.exports = (config) => {
  const onAndroid = withAndroidManifest(config, ({ modResults, ...rest }) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(modResults);
    application.$['android:usesCleartextTraffic'] = 'true';
    return { modResults, ...rest };
  });
  return withInfoPlist(onAndroid, ({ modResults, ...rest }) => {
    modResults.NSLocalNetworkUsageDescription = REASON;
    // Don't add `NSAllowsLocalNetworking`: iOS would then ignore this key and refuse host names such as "tablet.lan".
    modResults.NSAppTransportSecurity = { NSAllowsArbitraryLoads: true };
    return { modResults, ...rest };
  });
};
