import { Component, type ReactNode } from 'react';
import { FlatList, Pressable, StyleSheet, Text, View } from 'react-native';

import { ListEmpty } from '../../components/ListEmpty';
import { CardHeaderAllegies } from '../../components/medication/CardHeaderAllegies';
import { CardRowItem } from '../../components/medication/CardRowItem';
import { ResidentInfo } from '../../components/residents/ResidentInfo';
import type { AllergiesRow } from '../../database/types/residentTypes';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import type { Navigation } from '../../shell/navigationUtils';
import { MedCard } from '../lists/MedCard';
import type { MedPassRoutes } from '../types';
import { AllergyBadge } from './CountBadge';
import { activeAllergies } from './passMenu';
import { PhonePage } from './PhonePage';

interface Props {
  navigation: Navigation;
  route: { params: MedPassRoutes['ResidentInfoAllergies'] };
}

interface State {
  tab: 'info' | 'allergies';
}

function AllergiesItem({ item }: { item: AllergiesRow }): ReactNode {
  const rows = [
    ['Type:', item.Allergy_Type],
    ['Reaction:', item.Reaction],
    ['Severity:', item.Severity],
  ] as const;
  return (
    <MedCard>
      <CardHeaderAllegies text={item.Allergy} />
      {rows.map(([label, value]) => (
        <CardRowItem key={label} label={label} value={value} labelWidth="27%" valueWidth="73%" />
      ))}
    </MedCard>
  );
}

/** Resident info and allergies on phones. With `excludeResidentInfo`, only the allergies are shown. */
export class ResidentInfoAllergies extends Component<Props, State> {
  override state: State = { tab: this.props.route.params.excludeResidentInfo ? 'allergies' : 'info' };

  private renderTabs(allergyCount: number): ReactNode {
    const { tab } = this.state;
    const tabs = [
      ['info', 'Resident Info'],
      ['allergies', 'Allergies'],
    ] as const;
    return (
      <View role="tablist" style={styles.tabs}>
        {tabs.map(([name, title]) => (
          <Pressable
            key={name}
            role="tab"
            aria-selected={tab === name}
            style={[styles.tab, tab === name && styles.focused]}
            onPress={() => this.setState({ tab: name })}
          >
            <Text style={[styles.label, tab === name && styles.focusedLabel]}>{title}</Text>
            {name === 'allergies' && <AllergyBadge count={allergyCount} />}
          </Pressable>
        ))}
      </View>
    );
  }

  override render(): ReactNode {
    const { selectedResident, communityData, excludeResidentInfo, quarIsolationVal } = this.props.route.params;
    const allergies = activeAllergies({ selectedResident });
    return (
      <PhonePage title={selectedResident.Sort_Name ?? ''} navigation={this.props.navigation}>
        {!excludeResidentInfo && this.renderTabs(allergies.length)}
        {this.state.tab === 'info' ? (
          <ResidentInfo
            residentInfoData={selectedResident}
            selectedCommunitySettings={communityData.selectedCommunitySetting}
            quarIsolationVal={quarIsolationVal}
          />
        ) : (
          <FlatList
            style={styles.list}
            data={allergies}
            keyExtractor={({ Unique_ID }) => String(Unique_ID)}
            ListHeaderComponent={
              excludeResidentInfo && allergies.length > 0 ? <Text style={styles.heading}>Allergies</Text> : undefined
            }
            ListEmptyComponent={ListEmpty}
            renderItem={({ item }) => <AllergiesItem item={item} />}
          />
        )}
      </PhonePage>
    );
  }
}

const text = { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16 };

const styles = StyleSheet.create({
  tabs: { flexDirection: 'row' },
  tab: {
    flex: 1,
    flexDirection: 'row',
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    borderBottomWidth: 3,
    borderColor: 'transparent',
  },
  focused: { borderColor: COLOR.PRIMARY_ORANGE },
  label: { ...text, color: COLOR.PRIMARY_GREY_6 },
  // The app's usual orange has too little contrast on white.
  focusedLabel: { color: COLOR.ORANGE_TEXT },
  list: { flex: 1, backgroundColor: COLOR.PRIMARY_GREY_F2 },
  heading: { ...text, padding: 12, color: COLOR.PRIMARY_GREY_3 },
});
