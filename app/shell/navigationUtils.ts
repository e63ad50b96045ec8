import { CommonActions, type NavigationProp, type ParamListBase } from '@react-navigation/native';

import { CONFIG } from './constants';

/** The navigation object that a screen receives. */
export type Navigation = NavigationProp<ParamListBase>;

/** Opens a route. If it is already open in the stack, goes back to it. */
export function navigateToScreen(route: string, navigation: Navigation, params?: object): void {
  navigation.dispatch(CommonActions.navigate(route, params, { pop: true }));
}

/** Closes all open screens of the app and opens one route. */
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

/** The route of the Services in the community's order: by unit, or by time. */
export function getScheduleRoute(scheduleOrder: string | null | undefined): string {
  const byType = CONFIG.showOnlyScheduleByType || scheduleOrder?.includes('Unit') === true;
  return byType ? 'DrawerRootNavigatorScheduleByType' : 'DrawerRootNavigatorScheduleByTime';
}

export function routeUserBasedOnScheduleOrder(scheduleOrder: string | null | undefined, navigation: Navigation): void {
  resetEntireBackStack(getScheduleRoute(scheduleOrder), navigation);
}
