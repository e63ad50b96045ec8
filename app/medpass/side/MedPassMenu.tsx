import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';

import { rightChevronIcon } from '../../components/icons/controlIcons';
import { MedPassIcons } from '../../components/icons/medPassIcons';
import { SvgIconView } from '../../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { InfectiousDiseases } from '../time/InfectiousDiseases';
import type { PassPartProps } from '../types';
import { AllergyBadge, CountBadge } from './CountBadge';
import {
  activeAllergies,
  countText,
  entryText,
  type ListEntry,
  listEntries,
  summaryEntries,
  waitingText,
} from './passMenu';

interface ItemProps {
  title: string;
  /** Label for screen readers: the title with its counts. */
  name: string;
  icon: string;
  count: ReactNode;
  navigate: () => void;
}

function MedPassMenuItem({ title, name, icon, count, navigate }: ItemProps): ReactNode {
  return (
    <Pressable role="button" aria-label={name} style={styles.item} onPress={navigate}>
      <SvgIconView iconName={icon} moreSize={24} />
      <Text style={styles.text}>{title}</Text>
      {count}
      <View style={styles.chevron}>
        <SvgIconView iconName={rightChevronIcon(COLOR.PRIMARY_GREY_9)} moreSize={18} />
      </View>
    </Pressable>
  );
}

/** Shows the number of rows. For as-needed medications, also shows how many results are due. */
function listCount(entry: ListEntry): ReactNode {
  if (entry.waiting === undefined) return <CountBadge text={countText(entry)} />;
  const waiting = waitingText(entry.waiting);
  if (entry.count === 0 && waiting === '') return null;
  return <Text style={styles.text}>{`(${entry.count}) ${waiting && ` ${waiting}`}`}</Text>;
}

/** Start page of an open resident on phones, with a button for each list. */
export function MedPassMenu({ view, actions }: PassPartProps): ReactNode {
  const { excludeResidentInfo, isPrePour } = view;
  const allergies = activeAllergies(view).length;
  const info = 'Resident Info / Allergies';
  return (
    <ScrollView contentContainerStyle={styles.menu}>
      <View style={styles.notices}>
        {view.selectedResident.May_Crush_Medications && <Text style={styles.crush}>May Crush Meds</Text>}
        <InfectiousDiseases periods={view.quarIsolationVal} />
      </View>
      <MedPassMenuItem
        title={excludeResidentInfo ? 'Allergies' : info}
        name={excludeResidentInfo ? entryText({ title: 'Allergies', count: allergies }) : info}
        icon={MedPassIcons.residentInfo}
        count={excludeResidentInfo && <AllergyBadge count={allergies} />}
        navigate={actions.goToResidentInfoAllergies}
      />
      <Text role="heading" style={styles.section}>
        {isPrePour ? 'PRE-POUR' : 'MEDICATION PASS'}
      </Text>
      {listEntries(view).map((entry) => (
        <MedPassMenuItem
          key={entry.tab}
          title={entry.title}
          name={entryText(entry)}
          icon={entry.icon}
          count={listCount(entry)}
          navigate={() => actions.getSelectedEmarOptionHandler(entry.tab)}
        />
      ))}
      <Text role="heading" style={styles.section}>
        SHIFT SUMMARY
      </Text>
      {summaryEntries(view).map(({ type, title, icon, count, color }) => (
        <MedPassMenuItem
          key={type}
          title={title}
          name={entryText({ title, count })}
          icon={icon}
          count={<CountBadge text={countText({ count })} color={color} textColor={COLOR.PRIMARY_WHITE} />}
          navigate={() => actions.gotoShiftSummary(type)}
        />
      ))}
    </ScrollView>
  );
}

const text = {
  fontFamily: FONT_FAMILY_MOBILE.NORMAL,
  fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
  color: COLOR.PRIMARY_GREY_3,
} as const;

const styles = StyleSheet.create({
  menu: { paddingHorizontal: 16, paddingBottom: 24 },
  notices: { gap: 6, paddingTop: 12 },
  crush: { ...text, fontFamily: FONT_FAMILY_MOBILE.BOLD, color: COLOR.RED_COLOR },
  section: {
    paddingTop: 18,
    paddingBottom: 6,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_6,
  },
  item: {
    flexDirection: 'row',
    minHeight: 50,
    alignItems: 'center',
    gap: 12,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
  },
  text: { ...text, flexShrink: 1 },
  chevron: { marginLeft: 'auto' },
});
