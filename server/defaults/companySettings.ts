import type { Row } from '../store';

/** Default settings, which enable as much as possible on each screen. */
export const COMPANY_SETTINGS: Row = {
  EMAR: true,
  Weekly_Schedule: false,
  Schedule_Order: 'Time',
  PDA_ServiceClockOpt: 'Default',
  Med_Passing_Mnts_Before: 30,
  Med_Passing_Mnts_After: 60,
  Mobile_Auto_Sync_Minutes: 30,
  EMAR_ALL_Button_Enable: true,
  EMAR_MissHeld_ALL_Button_Enable: true,
  EMAR_Attempted_Btn_Enable: true,
  EMAR_AllowDeliveryOfHeldMeds: true,
  EMAR_AllowRefill_FromMedPassing: true,
  EMAR_DrugImage_Show: true,
  EMAR_DrugClass_Show: true,
  EMAR_HeldMed_AllowPrepour: true,
  EMAR_MissedMed_AllowPrepour: true,
  EMAR_PrePour: true,
  EMAR_PrePour_PreHours: 12,
  EMAR_PainScale: 10,
  EMAR_PRNResults_RecordWind: true,
  EMAR_PRNResults_WindFrom_Mnts: 30,
  EMAR_PRNResults_WindTo_Mnts: 60,
  EMAR_RequireCompletion: true,
  EMAR_RequireReasonForMissedMed: true,
  EMAR_ShowResPics_inList: true,
  EMAR_Treat_Sched_As_ContrSub: '2,3,4',
  Meds_ShowDescription: true,
  NarcoticCount_Enable: true,
  NarcoticCount_CalcQtyRemain: true,
  Heedwell_Enable: true,
  Heedwell_Include_H4L_Notes: true,
  Service_Minutes_Require_Review: 60,
  TVX_SendPRNs: true,
  Height_Measure_Units: 'in',
  Weight_Measure_Units: 'lbs',
  Field_Name_Res_Resuscitate: 'Full code',
  FieldName_Res_CodeStatus_1: 'DNR',
  FieldName_Res_CodeStatus_2: 'Comfort care',
  FieldName_Res_AdvDir_1: 'Living will',
  FieldName_Res_AdvDir_2: 'Health care proxy',
};

/** Default items of the choice lists. None may start with "0", because the device strips it. */
const ITEMS: Readonly<Record<string, readonly string[]>> = {
  'Med Not Given Reason': ['Refused', 'Out of the community', 'Hospital', 'Sleeping', 'Other <PromptUser>'],
  'Medication Late Entry Reason': ['Internet outage', 'Resident was asleep', 'Other <PromptUser>'],
  'Previously Held Med Given Reason': ["Doctor's order", 'Condition improved', 'Other <PromptUser>'],
  'PRN Med Results': ['Effective', 'Partly effective', 'Not effective', 'Other <PromptUser>'],
  'Override Reason to Exit Medication Pass': ['End of shift', 'Emergency', 'Other <PromptUser>'],
};

export const CHOICE_LISTS: readonly Row[] = Object.entries(ITEMS).map(([ListName, items]) => ({
  ListName,
  Facility: '',
  Items: items.join('\r'),
}));
