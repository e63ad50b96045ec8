export const LOGIN_SCREEN_TEXT = {
  NO_COMPANY_CODE_FOUND: 'The Company Code entered cannot be found. Please try again.',
  NO_COMMUNITY_ACCESS: 'Login Failed - You do not have access to VYN for any Community.',
  NO_INTERNET: 'No Internet',
  UNLOCK_SESSION:
    'Do you want to unlock your current session?\n\nWARNING: There is data collected that has not been uploaded. It is recommended to click "No" and then logout. If you proceed, this data will be recorded in logs on your device.\n\nPlease call Corvanta Support to get these logs from your device.\n\n',
  UNLOCK_SESSION_BLANK:
    'Do you want to unlock your current session?\n\nThere is no data on the device that has been collected.',
} as const;

export const LOGIN_VALIDATION_MESSAGE = {
  EMPTY_FIELDS: {
    COMPANY_CODE: 'Please enter company code',
    LOGIN_NAME: 'Please enter your Login name',
    PASSWORD: 'Please enter your password',
    SERVER_IP: 'Please enter Server IP',
  },
  ERROR_MSG: {
    TRY_TO_LOGIN: 'Error trying to login',
    SERVER_IP_NOT_VALID: 'Login failed:Server IP is not valid',
    INCORRECT_PASS: 'Password incorrect',
  },
} as const;

export const RESET_PASSWORD = {
  MATCH_OLD_NEW: 'New Password cannot be the same as current password.',
  PASSWORD_EXPIRE: 'Your password will expire in ####. Please reset your password.',
  PASSWORD_EXPIRED: 'Your password has expired. Reset your password to continue.',
  PASSWORD_EXPIRE_IN: 'Your password will expire in {####}. Please change your password.',
  SUCCESS: 'Your password has been set.',
  INVALID_CURRENT_PASSWORD: 'The Current Password is incorrect. Please enter your current password.',
  PASSWORD_CONFIRMATION: 'Are you sure you want to reset your password?',
  ERROR_TO_RESET: 'Error on saving the record.',
  SPACE_OR_EMOJI: 'New Password cannot contain spaces or emoji. Please enter it without them.',
  TRY_NEW_ONE: 'If your old password no longer works, log in with the new one.',
} as const;

export const ALERT_CONTENT = {
  TITLE: { ALERT: 'Alert' },
  BUTTON: { BUTTON_OK: 'Ok', UNLOCK_SESSION: 'Unlock Session' },
} as const;

export const NO_NET_CONNECTION = {
  NO_INTERNET: 'Internet connection lost. Please check your WiFi/Data connection.',
  NO_INTERNET_NEED_LOGIN: 'Internet connection lost. Please check your WiFi/Data connection and login again.',
  NO_INTERNET_WHILE_UPLOAD: 'Data was not synced. Connect to the internet to sync and save your work.',
} as const;

export const EXIT_CONFIRM_DIALOG_MESSAGES = {
  CONFIRMATION_MESSAGE: 'Are you sure you want to close the app ?',
  OKAY_BUTTON_TEXT: 'Yes',
  CANCEL_BUTTON_TEXT: 'No',
  DIALOG_TITLE: 'Confirm',
} as const;

export const SEARCH_BAR_TEXT = {
  SEARCH_BY_NAME: 'Search By Name',
  SEARCH_BY_NAME_OR_UNIT: 'Search by Name/Unit',
} as const;

export const ABOUT_US_SCREEN_TEXT = {
  TEXT_HEADING: 'LICENSE & DISCLAIMER OF WARRANTY',
  TEXT_PARAGRAPH:
    'Copyright. All rights reserved. This app may be used only under a license agreement between its maker and the community that you work for, and only by people to whom that community has given a login.\n\nThe app is provided as is. It helps you record medications and services; it does not replace the judgment of a nurse, a physician or a pharmacist, nor the orders and records of the community. Always follow the order, and ask when what you see here differs from it.\n\nTo the extent that the law allows, no warranty is given beyond those in the license agreement, and the maker is not liable for damages that arise from using the app or from being unable to use it.',
} as const;

export const ABOUT_EMAR = { NAME: 'About VYN' } as const;

export const PROVIDER_SCREEN_TEXT = {
  NO_PROVIDER: 'No Providers are available. Please select another Community. ',
} as const;

export const GENERIC_STRINGS = { SEARCH_BAR_PLACEHOLDER: 'Find' } as const;
