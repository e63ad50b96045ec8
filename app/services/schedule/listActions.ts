import type { ThunkAction } from 'redux-thunk';

import type { AppState } from '../createAppStore';
import { scheduleListActions, type ServicesAction } from '../servicesActions';
import type { ResidentCard, ServiceItem } from '../servicesContracts';
import { withRecordedRow } from './serviceRows';

type ListChange = ThunkAction<void, AppState, undefined, ServicesAction>;

export const isService = (row: ServiceItem | ResidentCard): row is ServiceItem => 'Service_Type' in row;

/** Updates the list after a service was saved. Reads the list from the store, because a screen's props may be stale. */
export function showSavedService(saved: ServiceItem): ListChange {
  return (dispatch, getState) => {
    const services = getState().scheduleListProvider.scheduleListArray.filter(isService);
    dispatch(scheduleListActions.setScheduleListData(withRecordedRow(services, saved)));
  };
}

/** Updates the grid only if the cards have changed. */
export function showResidentCards(cards: readonly ResidentCard[]): ListChange {
  return (dispatch, getState) => {
    const shown = getState().scheduleListProvider.scheduleListArray;
    if (JSON.stringify(cards) !== JSON.stringify(shown)) dispatch(scheduleListActions.setScheduleListData(cards));
  };
}
