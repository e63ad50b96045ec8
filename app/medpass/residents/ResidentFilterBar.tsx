import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { bulletedListIcon, gridIcon } from '../../components/icons/controlIcons';
import { SvgIconView } from '../../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ToggleSwitch } from '../../components/ToggleSwitch';

const isTablet = isTabletOrIpad();

export interface ResidentFilters {
  isActiveResident: boolean;
  isFutureDue: boolean;
  setActiveResident: () => void;
  setFutureDueFilter: () => void;
}

interface TabletProps extends ResidentFilters {
  isListViewSelected: boolean;
  ListViewSelectedHandler: (isListViewSelected: boolean) => void;
  sort: ReactNode;
}

/** Hidden for "All Active". Placed so that nothing else moves when it disappears. */
const FutureDue = ({ isActiveResident, isFutureDue, setFutureDueFilter }: ResidentFilters): ReactNode =>
  !isActiveResident && <ToggleSwitch label="Future Due" isToggled={isFutureDue} onToggle={setFutureDueFilter} />;

const AllActive = ({ isActiveResident, setActiveResident }: ResidentFilters): ReactNode => (
  <ToggleSwitch label="All Active" isToggled={isActiveResident} onToggle={setActiveResident} />
);

interface LayoutButtonProps {
  label: string;
  icon: (color: string) => string;
  isChosen: boolean;
  onPress: () => void;
}

const LayoutButton = ({ label, icon, isChosen, onPress }: LayoutButtonProps): ReactNode => (
  <Pressable
    role="radio"
    aria-label={label}
    aria-checked={isChosen}
    disabled={isChosen}
    style={[styles.layout, isChosen && styles.chosen]}
    onPress={onPress}
  >
    <SvgIconView iconName={icon(COLOR.PRIMARY_GREY_3)} moreSize={22} />
  </Pressable>
);

/** Filter bar. On tablets, it also contains the layout and sort controls. On phones, it scrolls with the list. */
export function ResidentFilterBar(props: ResidentFilters | TabletProps): ReactNode {
  const title = (
    <Text role="heading" style={styles.title}>
      Select Resident
    </Text>
  );
  if (!isTablet || !('sort' in props)) {
    return (
      <View style={styles.phone}>
        {title}
        <View style={styles.switches}>
          <AllActive {...props} />
          <FutureDue {...props} />
        </View>
      </View>
    );
  }
  const { isListViewSelected, ListViewSelectedHandler, sort } = props;
  return (
    <View style={styles.tablet}>
      {title}
      <FutureDue {...props} />
      <AllActive {...props} />
      <View role="radiogroup" aria-label="Layout" style={styles.layouts}>
        <LayoutButton
          label="Grid"
          icon={gridIcon}
          isChosen={!isListViewSelected}
          onPress={() => ListViewSelectedHandler(false)}
        />
        <LayoutButton
          label="List"
          icon={bulletedListIcon}
          isChosen={isListViewSelected}
          onPress={() => ListViewSelectedHandler(true)}
        />
      </View>
      {sort}
    </View>
  );
}

const styles = StyleSheet.create({
  tablet: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 24,
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  phone: { paddingTop: 10, paddingHorizontal: 14 },
  title: {
    flexGrow: 1,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.XL_20,
    color: COLOR.PRIMARY_GREY_3,
  },
  switches: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 28 },
  layouts: { flexDirection: 'row' },
  layout: { alignItems: 'center', justifyContent: 'center', width: 44, height: 44, borderRadius: 4 },
  chosen: { backgroundColor: 'rgba(216, 216, 226, 1)' },
});
