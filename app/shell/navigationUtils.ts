import { CommonActions, type NavigationProp, type ParamListBase } from '@react-navigation/native';

import { CONFIG } from './constants';

/** What a screen is handed to move on with. */
export type Navigation = NavigationProp<ParamListBase>;

/** Goes to a route, and back to it where it is already open in the stack. */
export function navigateToScreen(route: string, navigation: Navigation, params?: object): void {
  navigation.dispatch(CommonActions.navigate(route, params, { pop: true }));
}

/** Replaces every open route of the app by one. */
export function resetEntireBackStack(route: string, navigation: Navigation): void {
  let top = navigation;
  let parent = top.getParent<Navigation | undefined>();
  while (parent) {
    top = parent;
    parent = top.getParent<Navigation | undefined>();
  }
  top.dispatch({
    ...CommonActions.reset({ index: 0, routes: [{ name: route, key: route }] }),
    target: top.getState().key,
  });
}

/** How the community orders its services: by unit, or by time. */
export function getScheduleRoute(scheduleOrder: string | null | undefined): string {
  const byType = CONFIG.showOnlyScheduleByType || scheduleOrder?.includes('Unit') === true;
  return byType ? 'DrawerRootNavigatorScheduleByType' : 'DrawerRootNavigatorScheduleByTime';
}

export function routeUserBasedOnScheduleOrder(scheduleOrder: string | null | undefined, navigation: Navigation): void {
  resetEntireBackStack(getScheduleRoute(scheduleOrder), navigation);
}
