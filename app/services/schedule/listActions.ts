import type { ThunkAction } from 'redux-thunk';

import type { AppState } from '../createAppStore';
import { scheduleListActions, type ServicesAction } from '../servicesActions';
import type { ResidentCard, ServiceItem } from '../servicesContracts';
import { withSavedService } from './readServices';

type ListChange = ThunkAction<void, AppState, undefined, ServicesAction>;

export const isService = (row: ServiceItem | ResidentCard): row is ServiceItem => 'Service_Type' in row;

/** Uses the list in the store, since the props of a screen may not include the latest change yet. */
export function showSavedService(saved: ServiceItem): ListChange {
  return (dispatch, getState) => {
    const services = getState().scheduleListProvider.scheduleListArray.filter(isService);
    dispatch(scheduleListActions.setScheduleListData(withSavedService(services, saved)));
  };
}

/** Updates the grid only if something has changed. */
export function showResidentCards(cards: readonly ResidentCard[]): ListChange {
  return (dispatch, getState) => {
    const shown = getState().scheduleListProvider.scheduleListArray;
    if (JSON.stringify(cards) !== JSON.stringify(shown)) dispatch(scheduleListActions.setScheduleListData(cards));
  };
}
