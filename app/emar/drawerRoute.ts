import { DRAWER_LIST_NAME, ROUTE_NAMES } from '../shell/texts/systemTables';

/** Returns the screen that an item of the drawer opens. The default is the login screen. */
export function getRouteName(drawerItem: string): string {
  if (drawerItem === DRAWER_LIST_NAME.CHANGE_COMMUNITY) return ROUTE_NAMES.COMMUNITY_LIST;
  if (drawerItem === DRAWER_LIST_NAME.CHANGE_PROVIDER) return ROUTE_NAMES.PROVIDER_LIST;
  return ROUTE_NAMES.LOGIN;
}
