import { memo, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { SvgIconView } from '../../components/SvgIconView';
import { stateOf } from '../../database/serviceState';
import type { ClockCommunity } from '../../shell/communityClock';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { getServiceTypeCategoryIconSVG, OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import { HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import { isClosedToBundle } from '../bundle/residentBundle';
import { ServiceMark } from '../schedule/ServiceMark';
import {
  checkIfServiceIsH4L,
  compareEffectiveDateAndCurrentDate,
  confirmationTime,
  serviceLabel,
  STATE_MARKS,
} from '../schedule/serviceRows';
import type { ServiceItem } from '../servicesContracts';

const LONGEST_NAME = 30;
/** Font sizes for the time label by minimum text length. The first match applies. */
const LABEL_SIZES: readonly (readonly [length: number, size: number])[] = [
  [13, 9],
  [12, 10],
  [9, 12],
  [8, 13],
];

const labelSize = (label: string): number => LABEL_SIZES.find(([length]) => label.length >= length)?.[1] ?? 14;

function serviceName({ Service_Type, Service_Type_Name }: ServiceItem): string {
  const name = Service_Type_Name || (Service_Type === OBSERVATION_NOTE ? HEEDWELL_STRINGS.HEEDWELL : '');
  return name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME)}...` : name;
}

/** Returns text such as "20 mins (09:15 AM)". Observation notes have no minutes. */
function minutesAndTime(service: ServiceItem): string {
  const { Completed, Minutes_Service = 0, Minutes_of_Service_Actual = 0, PRN, H4L_Type } = service;
  const minutes = Completed ? Minutes_of_Service_Actual : Minutes_Service;
  const time = Completed ? confirmationTime(service) : '';
  const least = checkIfServiceIsH4L(PRN, H4L_Type) ? 1 : 0;
  if (minutes < least) return time;
  return `${minutes} mins${time && ` (${time})`}`;
}

interface Props {
  service: ServiceItem;
  bundleEnabled: boolean;
  community: ClockCommunity | undefined;
  onPress: (service: ServiceItem) => void;
}

function ServiceRow({ service, bundleEnabled, community, onPress }: Props): ReactNode {
  const { PRN, H4L_Type, Service_Plan_ID, Service_Type, Effective_When } = service;
  const isClosed = bundleEnabled && isClosedToBundle(service);
  const hasTime = !PRN && !H4L_Type && Service_Plan_ID !== 0;
  const label = serviceLabel(service);
  const categoryIcon = getServiceTypeCategoryIconSVG(service.Standardized_Type, Service_Type === OBSERVATION_NOTE);
  const newIcon = Effective_When ? compareEffectiveDateAndCurrentDate(Effective_When, community) : undefined;
  return (
    <Pressable
      role="button"
      disabled={isClosed}
      style={({ pressed }) => [styles.row, isClosed && styles.closed, pressed && styles.pressed]}
      onPress={() => onPress(service)}
    >
      <Text
        maxFontSizeMultiplier={1.5}
        style={[styles.label, hasTime && { fontSize: labelSize(label), textAlign: 'right' }]}
      >
        {label}
      </Text>
      <View style={styles.category}>
        {categoryIcon !== undefined && <SvgIconView iconName={categoryIcon} moreSize={30} />}
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.name}>
          {serviceName(service)}
        </Text>
        {Boolean(H4L_Type) && <Text style={styles.text}>{H4L_Type}</Text>}
        <Text style={styles.text}>{minutesAndTime(service)}</Text>
      </View>
      <View style={styles.marks}>
        <ServiceMark name="New" icon={newIcon} size={30} />
        <ServiceMark {...STATE_MARKS[stateOf(service)]} size={26} />
      </View>
    </Pressable>
  );
}

/** Row in the list of a resident's services. */
export const ScheduledServiceRow = memo(ServiceRow);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 64,
    paddingVertical: 8,
    paddingRight: 8,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  closed: { opacity: 0.5 },
  pressed: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  label: {
    width: '20%',
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: 14,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
  category: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 4,
    backgroundColor: COLOR.ACCENT_COLOR,
  },
  texts: { flex: 1, gap: 2 },
  name: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontWeight: 'bold', fontSize: 16, color: COLOR.BLACK_COLOR },
  text: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 15, color: COLOR.PRIMARY_GREY_3 },
  marks: { width: 35, alignItems: 'center', gap: 4 },
});
