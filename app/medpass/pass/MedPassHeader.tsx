import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { CommunityClock } from '../../components/headers/CommunityClock';
import { HeaderBar } from '../../components/headers/HeaderBar';
import { IconButton } from '../../components/IconButton';
import { leftChevronIcon, plusCircleIcon, scanIcon } from '../../components/icons/controlIcons';
import { AppIcons } from '../../components/icons/appIcons';
import { TouchArea } from '../../components/TouchArea';
import { isOn } from '../../emar/types';
import { COLOR, CONFIG, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import { MED_PASS_DROP_DOWN_NAME } from '../../shell/texts/medPassTexts';
import type { PassPartProps, PassView } from '../types';

const isTablet = isTabletOrIpad();
const { SCHEDULE, PRN } = MED_PASS_DROP_DOWN_NAME;

/** Whether there is anything to scan. Doses that aren't due count, too: the scanner says why they can't be given. */
function canScan({ selectedDropDownName: tab, lists }: PassView): boolean {
  if (tab === PRN) return lists.PRNList.length > 0;
  return [lists.scheduledMedsArray, lists.futureMedications, lists.recentDCCycleFillList].some(
    (list) => list.length > 0,
  );
}

function hasScanButton({ selectedDropDownName: tab, showMedPass }: PassView): boolean {
  return CONFIG.ENABLE_SCANNER && (tab === SCHEDULE || tab === PRN) && (isTablet || showMedPass);
}

/** Never truncates the resident's name. Couples share a last name and a unit, so the first name must stay readable. */
function Title({ view, actions }: PassPartProps): ReactNode {
  const openResidentInfo = (): void => actions.showModalHandler('residentInfo');
  const isLink = isTablet && !view.excludeResidentInfo;
  return (
    <View style={styles.title}>
      {isLink ? (
        <Text role="link" style={[styles.name, styles.link]} onPress={openResidentInfo}>
          {view.title}
        </Text>
      ) : (
        <Text role="heading" style={styles.name}>
          {view.title}
        </Text>
      )}
      {isTablet && <CommunityClock />}
    </View>
  );
}

/** Title bar of an open resident. */
export function MedPassHeader({ view, actions }: PassPartProps): ReactNode {
  const { toggleDrawer, showChangeResidentDialog, openScanner, showModalHandler, gotoHeedwell } = actions;
  const writeNote = (): void => (isTablet ? showModalHandler('heedwell') : gotoHeedwell());
  return (
    <HeaderBar
      leftComponent={
        <View style={styles.buttons}>
          <TouchArea label="Menu" height={26} width={26} onPress={toggleDrawer}>
            <Image source={ICON.MENU_ICON} style={styles.menu} />
          </TouchArea>
          <IconButton
            label="Back"
            iconName={leftChevronIcon(COLOR.PRIMARY_WHITE)}
            size={26}
            labelStyle={isTablet && styles.label}
            onPress={showChangeResidentDialog}
          />
        </View>
      }
      centerComponent={<Title view={view} actions={actions} />}
      rightComponent={
        <View style={styles.buttons}>
          {hasScanButton(view) && (
            <IconButton
              label="Scan"
              iconName={scanIcon(COLOR.PRIMARY_WHITE)}
              size={30}
              isDisabled={!canScan(view)}
              style={!canScan(view) && styles.dimmed}
              onPress={openScanner}
            />
          )}
          {isOn(view.communityData.selectedCommunitySetting.Heedwell_Enable) && (
            <IconButton
              label="HEEDWELL"
              iconName={isTablet ? AppIcons.heedwellXMLData : plusCircleIcon(COLOR.PRIMARY_WHITE)}
              size={28}
              labelStyle={isTablet && styles.label}
              onPress={writeNote}
            />
          )}
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  menu: { width: 26, height: 26, tintColor: COLOR.PRIMARY_WHITE },
  label: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: FONT_STYLE.FONT_SIZE.LARGE_18, color: COLOR.PRIMARY_WHITE },
  title: { maxWidth: '100%', alignItems: 'center' },
  name: {
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: isTablet ? FONT_STYLE.FONT_SIZE.XL_20 : FONT_STYLE.FONT_SIZE.LARGE_18,
    textAlign: 'center',
    color: COLOR.PRIMARY_WHITE,
  },
  link: { textDecorationLine: 'underline' },
  dimmed: { opacity: 0.5 },
});
