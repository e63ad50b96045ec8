import type { ThunkAction } from 'redux-thunk';

import type { AppState } from '../createAppStore';
import { scheduleListActions, type ServicesAction } from '../servicesActions';
import type { ResidentCard, ServiceItem } from '../servicesContracts';
import { withSavedService } from './readServices';

type ListChange = ThunkAction<void, AppState, undefined, ServicesAction>;

export const isService = (row: ServiceItem | ResidentCard): row is ServiceItem => 'Service_Type' in row;

/** Goes by the list as it is then: what a screen was last drawn with can lack a change that was just made. */
export function showSavedService(saved: ServiceItem): ListChange {
  return (dispatch, getState) => {
    const services = getState().scheduleListProvider.scheduleListArray.filter(isService);
    dispatch(scheduleListActions.setScheduleListData(withSavedService(services, saved)));
  };
}

/** An unchanged grid isn't drawn again. */
export function showResidentCards(cards: readonly ResidentCard[]): ListChange {
  return (dispatch, getState) => {
    const shown = getState().scheduleListProvider.scheduleListArray;
    if (JSON.stringify(cards) !== JSON.stringify(shown)) dispatch(scheduleListActions.setScheduleListData(cards));
  };
}
