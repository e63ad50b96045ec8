import arrowDropDown from '../assets/images/arrowDropDown.png';
import arrowDropUp from '../assets/images/arrowDropUp.png';
import buttonAttempted from '../assets/images/button_attempted.png';
import calender from '../assets/images/calender.png';
import downArrow from '../assets/images/downArrow.png';
import dropDownIconDown from '../assets/images/dropDownIconDown.png';
import dropDownIconUp from '../assets/images/dropDownIconUp.png';
import grayCloseIcon from '../assets/images/grayCloseIcon.png';
import loadingSpinner from '../assets/images/LoadingSpinner.gif';
import loginLogo from '../assets/images/logo_login.png';
import logout from '../assets/images/logout.png';
import menuIcon from '../assets/images/menuIcon.png';
import residentImage from '../assets/images/resident-img60.png';
import search from '../assets/images/search.png';
import sort from '../assets/images/sort.png';
import upArrow from '../assets/images/upArrow.png';

/** Icons, keyed by purpose. Most are gray, and are tinted when shown on a colored background. */
export const ICON = {
  GRAY_CLOSE_ICON: grayCloseIcon,
  LOGOUT_ICON: logout,
  SEARCH_ICON: search,
  MENU_ICON: menuIcon,
  DROP_DOWN_ICON_UP: dropDownIconUp,
  DROP_DOWN_ICON_DOWN: dropDownIconDown,
  DATE_PICKER_ICON: calender,
  ATTEMPTED_ICON: buttonAttempted,
  ARROW_DROP_UP: arrowDropUp,
  ARROW_DROP_DOWN: arrowDropDown,
  ARROW_UP: upArrow,
  ARROW_DOWN: downArrow,
  SORT_ICON: sort,
  RESIDENT_DEFAULT_IMG: residentImage,
  LOGIN_LOGO: loginLogo,
  LOADING_SPINNER: loadingSpinner,
} as const;
