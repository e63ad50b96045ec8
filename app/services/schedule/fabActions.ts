import { AppIcons } from '../../components/icons/appIcons';
import { HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';

const unscheduled = {
  name: 'btn_unscheduled',
  route: 'Unscheduled',
  text: 'Unscheduled',
  icon: AppIcons.unscheduledIconXMLData,
  color: '#00CC00',
} as const;

const observationNote = {
  name: 'btn_heedwell',
  route: 'Heedwell',
  text: HEEDWELL_STRINGS.HEEDWELL,
  icon: AppIcons.heedwellXMLData,
  color: '#E8621B',
} as const;

export type FabAction = typeof unscheduled | typeof observationNote;

/** Entries of the "Add" menu. Communities without observation notes use `singleFabAction`. */
export const fabActionsData: readonly FabAction[] = [unscheduled, observationNote];
export const singleFabAction: readonly FabAction[] = [unscheduled];
