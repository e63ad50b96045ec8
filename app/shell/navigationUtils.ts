import { CommonActions, type NavigationProp, type ParamListBase } from '@react-navigation/native';

import { CONFIG } from './constants';

/** Navigation object that is passed to a screen. */
export type Navigation = NavigationProp<ParamListBase>;

/** Navigates to a route. If it is already in the stack, goes back to it. */
export function navigateToScreen(route: string, navigation: Navigation, params?: object): void {
  navigation.dispatch(CommonActions.navigate(route, params, { pop: true }));
}

/** Closes all open screens and opens a single route. */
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

/** Whether the community's Services are listed by unit. Otherwise, they are listed by time. */
export function isByUnit(scheduleOrder: string | null | undefined): boolean {
  return CONFIG.showOnlyScheduleByType || scheduleOrder?.includes('Unit') === true;
}

/** Returns the route for the Services. */
export function getScheduleRoute(scheduleOrder: string | null | undefined): string {
  return isByUnit(scheduleOrder) ? 'DrawerRootNavigatorScheduleByType' : 'DrawerRootNavigatorScheduleByTime';
}

export function routeUserBasedOnScheduleOrder(scheduleOrder: string | null | undefined, navigation: Navigation): void {
  resetEntireBackStack(getScheduleRoute(scheduleOrder), navigation);
}
