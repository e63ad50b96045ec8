import { deviceFacts, uniqueDeviceId } from '../platform/deviceFacts';
import { isTabletWindow, isWindowLandscape } from '../platform/deviceKind';

export const isAndroid = deviceFacts.system === 'android';
export const isIOS = deviceFacts.system === 'ios';
export const isIPad = deviceFacts.isIPad;

export const isTabletOrIpad = (): boolean => isTabletWindow;
export const deviceHasNotch = (): boolean => deviceFacts.hasNotch;
export const isLandscape = isWindowLandscape;
export const getDeviceUniqueId = uniqueDeviceId;
export const getDeviceBrand = (): string => deviceFacts.brand;
export const getDeviceModel = (): string => deviceFacts.model;
export const getDeviceId = (): string => deviceFacts.modelId;
export const getAppVersion = (): string => deviceFacts.appVersion;
export const getAppBuildNumber = (): string => deviceFacts.buildNumber;
