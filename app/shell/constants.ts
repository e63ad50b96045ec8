import { MINUTE } from './dateFormat';
import { deviceHasNotch, getAppBuildNumber, getAppVersion, isAndroid, isIOS, isTabletOrIpad } from './deviceUtils';
import { percentOfHeight, scaledSize } from './responsiveSize';

const isTablet = isTabletOrIpad();

function headerHeight(): number {
  if (isTablet) return isIOS ? 70 : 56;
  if (isAndroid) return scaledSize(56);
  return scaledSize(deviceHasNotch() ? 80 : 70);
}

/** Feature switches and defaults. Only tests change them. */
export const CONFIG = {
  /** Host of the cloud server, without the data center's subdomain. May include a scheme and a port. */
  cloudHost: (process.env.EXPO_PUBLIC_CLOUD_HOST as string | undefined) ?? 'http://127.0.0.1:8081',
  graphqlPortNumber: '3010',
  restPortNumber: '8081',
  showOnlyScheduleByType: false,
  enableDevLogs: false,
  putBlankDataForAllOptionalAPIs: false,
  iosHeaderHeightNotch: 75,
  iosHeaderHeight: 70,
  DEFAULT_HEADER_HEIGHT: headerHeight(),
  LAST_BUILD_UPDATE: '11/06/2023',
  BUILD_NUMBER: isIOS ? getAppBuildNumber() : getAppVersion(),
  BACKGROUND_ACTIVE_SESSION: 90 * MINUTE,
  /** How long an order is labeled "NEW" or "Updated", in hours. */
  MEDICAL_DURATION: 72,
  URL_EndPoint: '/emarAPI',
  IS_ACTIVE_CHANGE_SERVER: false,
  ACTIVE_CHANGE_SERVER_COMPANY_ID_PROD: 'ziridodor',
  MOBILE_POPUP_WIDTH: '90%',
  RESET_PASSWORD_MODULE: true,
  ENABLE_SCANNER: true,
  SELECTED_MODULE_SERVICES: 'Service',
  SELECTED_MODULE_MEDPASS: 'MedPass',
  /** Days since the login after which the app asks the server whether to log the user out. */
  AUTO_LOGOUT_DAYS_CHECK_MIN: 2,
  SHOW_SYNC_POPUP_CROSSICON_TIME: 30_000,
};

export const COLOR = {
  BACKGROUND_COLOR: '#0078DB',
  ACCENT_COLOR: '#03a9f4',
  BTN_COLOR: '#03a9f4',
  MODAL_HEADER_COLOR: '#1976d2',
  BLACK_COLOR: '#000',
  GREEN_COLOR: '#189726',
  RED_COLOR: '#E70700',
  PRIMARY_BLUE: '#0078DB',
  PRIMARY_WHITE: '#FFFFFF',
  PRIMARY_ORANGE: '#ff9900',
  /** Darker orange for text, readable on white. */
  ORANGE_TEXT: '#b35c00',
  PRIMARY_GREEN: '#21B970',
  PRIMARY_RED: '#FA1A37',
  MONZA_RED: '#D80303',
  PRIMARY_GREY_3: '#333333',
  PRIMARY_GREY_6: '#666666',
  PRIMARY_GREY_9: '#999999',
  PRIMARY_GREY_C: '#cccccc',
  PRIMARY_GREY_F2: '#f2f2f2',
} as const;

export const FONT_STYLE = {
  FONT_SIZE: {
    MINI_12: 12,
    SMALL_14: isTablet ? Math.max(12, percentOfHeight(1)) : scaledSize(14),
    SMALL_15: isTablet ? percentOfHeight(1.2) : scaledSize(15),
    MEDIUM_16: isTablet ? percentOfHeight(1.4) : scaledSize(16),
    LARGE_18: isTablet ? percentOfHeight(1.5) : scaledSize(18),
    XL_20: isTablet ? percentOfHeight(1.6) : scaledSize(20),
    XXL_22: isTablet ? percentOfHeight(1.7) : scaledSize(22),
  },
} as const;

export const FONT_FAMILY_MOBILE = {
  NORMAL: isIOS ? 'Roboto-Regular' : 'sans-serif-normal',
  MEDIUM: isIOS ? 'Roboto-Regular' : 'sans-serif-medium',
  BOLD: isIOS ? 'Roboto-bold' : 'sans-serif-bold',
} as const;

/** Removes the frame that browsers draw around a focused text field. React Native has no `outlineStyle: 'none'`. */
export const NO_OUTLINE = { outlineStyle: 'solid', outlineWidth: 0 } as const;

/** Prefix that turns a Base64 picture into a data URI. */
export const BASE_64_IMAGE = 'data:image/png;base64,';

export const SOURCE = { VYN: 'VYN' } as const;
