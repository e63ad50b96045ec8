import { expect, it } from 'vitest';

import { createAppStore } from './createAppStore';
import { observationNoteActions, scheduledDetailActions, unscheduledDetailActions } from './servicesActions';

const pharmacy = {
  Pharmacy_ID: 1,
  Code: 0,
  HL7_Active: false,
  HL7_Send_MedRefills: false,
  HL7_Interface_Type: '',
  Fax: '',
  Phone: '',
  Name: 'Corner Pharmacy',
  Rank: 1,
  Res_Number: 101,
  Unique_ID: 1,
};

it('updates a shared value in every slice that has it, no matter which screen dispatches the action', () => {
  const store = createAppStore();
  const before = store.getState();
  expect(before.scheduledServiceDetailSortByUnitProvider).not.toHaveProperty('currentResidentMedicalProfessionalData');

  store.dispatch(scheduledDetailActions.setResidentPharmacyData([pharmacy]));
  store.dispatch(unscheduledDetailActions.setCurrentResidentDetail({ Res_Number: 101 }));
  store.dispatch(scheduledDetailActions.setMedicalProfessionalData(null));
  const after = store.getState();
  for (const slice of [
    after.scheduledServiceDetailProvider,
    after.unscheduledServiceDetailProvider,
    after.scheduledServiceDetailSortByUnitProvider,
  ]) {
    expect(slice).toMatchObject({
      currentResidentPharmacyData: [pharmacy],
      currentResidentDetail: { Res_Number: 101 },
      currentResidentMedicalProfessionalData: null,
    });
  }
  expect(after.heedwellServiceDetailProvider).toBe(before.heedwellServiceDetailProvider);
});

it('opens the observation note only in the slices that can show it, and stores its category', () => {
  const store = createAppStore();
  const { unscheduledServiceDetailProvider } = store.getState();
  store.dispatch(scheduledDetailActions.showHeedwellModal(true));
  store.dispatch(observationNoteActions.setH4LType('Skin Condition Change (S)'));
  const after = store.getState();
  expect(after.scheduledServiceDetailProvider.isHeedwellModal).toBe(true);
  expect(after.unscheduledServiceDetailProvider).toBe(unscheduledServiceDetailProvider);
  expect(after.heedwellServiceDetailProvider.h4lType).toBe('Skin Condition Change (S)');
});

it('resets only some fields of the detail screens, and leaves other screens unchanged', () => {
  const store = createAppStore();
  store.dispatch(scheduledDetailActions.setCurrentResidentDetail({ Res_Number: 101 }));
  store.dispatch(scheduledDetailActions.setCurrentResidentAllergies('Penicillin'));
  store.dispatch(scheduledDetailActions.setDiagnosisData([]));
  store.dispatch(scheduledDetailActions.showHeedwellModal(true));
  store.dispatch(scheduledDetailActions.resetAllCurrentData());
  expect(store.getState().scheduledServiceDetailProvider).toMatchObject({
    currentResidentDetail: {},
    currentResidentAllergyData: [],
    modalData: [],
    currentSessionData: [],
    currentResidentDiagnosisData: [],
    isHeedwellModal: true,
  });
  expect(store.getState().unscheduledServiceDetailProvider.currentResidentAllergyData).toBe('Penicillin');
});
