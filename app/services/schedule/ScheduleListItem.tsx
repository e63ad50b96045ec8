import { memo, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { PhotoIconChips } from '../../components/residents/PhotoIconChips';
import { SvgIconView } from '../../components/SvgIconView';
import { stateOf } from '../../database/serviceState';
import type { ClockCommunity } from '../../shell/communityClock';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { getServiceTypeCategoryIconSVG, OBSERVATION_NOTE } from '../../shell/servicesHelpers';
import { HEEDWELL_STRINGS } from '../../shell/texts/servicesTexts';
import { CustomImageThumbnail } from '../residents/thumbnails';
import type { ResidentOfList, ServiceItem } from '../servicesContracts';
import { displayName } from './readServices';
import { ServiceMark } from './ServiceMark';
import { compareEffectiveDateAndCurrentDate, confirmationTime, serviceLabel, STATE_MARKS } from './serviceRows';

interface Props {
  service: ServiceItem;
  /** Undefined if the resident isn't on the device. */
  resident: ResidentOfList | undefined;
  community: ClockCommunity | undefined;
  onPress: (service: ServiceItem) => void;
}

function serviceName({ Completed, H4L_Type, Service_Type, Service_Type_Name }: ServiceItem): string {
  const isNote = Service_Type === OBSERVATION_NOTE || Boolean(H4L_Type);
  return Completed && isNote ? HEEDWELL_STRINGS.HEEDWELL : (Service_Type_Name ?? '');
}

function ScheduleRow({ service, resident, community, onPress }: Props): ReactNode {
  const { Completed, Standardized_Type, Effective_When } = service;
  const { Unit_Number = '', Photo_Icons_Info = '', Picture_ID = 0 } = resident?.residentDetailData ?? {};
  const categoryIcon = getServiceTypeCategoryIconSVG(Standardized_Type, Standardized_Type === OBSERVATION_NOTE);
  const newIcon = compareEffectiveDateAndCurrentDate(Effective_When, community);
  return (
    <Pressable
      role="button"
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      onPress={() => onPress(service)}
    >
      <View style={styles.picture}>
        <CustomImageThumbnail picture={resident?.Picture_B64_FULL ?? ''} unit={Unit_Number} />
        {Photo_Icons_Info !== '' && Picture_ID !== 0 && <PhotoIconChips photoIcons={Photo_Icons_Info} />}
      </View>
      <View style={styles.texts}>
        <Text style={styles.title}>{displayName(resident?.residentDetailData ?? {})}</Text>
        <Text numberOfLines={2} style={styles.name}>
          {serviceName(service)}
        </Text>
        <View style={styles.line}>
          <View style={styles.category}>
            {categoryIcon !== undefined && <SvgIconView iconName={categoryIcon} moreSize={25} />}
          </View>
          <Text style={styles.time}>
            {serviceLabel(service)}
            {Completed && ` (${confirmationTime(service)})`}
          </Text>
        </View>
      </View>
      <View style={styles.marks}>
        <ServiceMark name="New" icon={newIcon} size={32} />
        <ServiceMark {...STATE_MARKS[stateOf(service)]} size={26} />
      </View>
    </Pressable>
  );
}

/** Row in the list by time. */
export const ScheduleListItem = memo(ScheduleRow);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: 12,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  pressed: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  picture: { width: 80, alignItems: 'center', gap: 4 },
  texts: { flex: 1, gap: 4 },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontWeight: 'bold', fontSize: 18, color: COLOR.BLACK_COLOR },
  name: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 17, color: COLOR.PRIMARY_GREY_3 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  category: { width: 25, height: 25 },
  time: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 16, color: COLOR.PRIMARY_GREY_3 },
  marks: { alignItems: 'center', gap: 8 },
});
