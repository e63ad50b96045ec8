import { Component, type ReactNode } from 'react';
import { SectionList, type SectionListRenderItemInfo, StyleSheet, Text, View } from 'react-native';

import type { ClockCommunity } from '../../shell/communityClock';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { FormButton } from '../form/FormButton';
import { serviceKey } from '../schedule/serviceRows';
import type { ServiceItem, ServiceSection } from '../servicesContracts';
import { ScheduledServiceRow } from './ScheduledServiceRow';
import { ServiceSectionHeader } from './ServiceSectionHeader';

interface Props {
  sections: readonly ServiceSection[];
  bundleEnabled: boolean;
  /** Whether the bundle has entries that haven't been stored yet. */
  isBundlePending: boolean;
  community: ClockCommunity | undefined;
  onServicePress: (service: ServiceItem) => void;
  onConfirmPress: () => void;
  onResetPress: () => void;
}

/** List of a resident's services, with buttons to confirm or reset the bundle. */
export class ResidentServicesList extends Component<Props> {
  private renderService = ({ item }: SectionListRenderItemInfo<ServiceItem, ServiceSection>): ReactNode => (
    <ScheduledServiceRow
      service={item}
      bundleEnabled={this.props.bundleEnabled}
      community={this.props.community}
      onPress={this.props.onServicePress}
    />
  );

  override render(): ReactNode {
    const { sections, isBundlePending, onConfirmPress, onResetPress } = this.props;
    if (sections.length === 0) return null;
    return (
      <>
        <View style={styles.top}>
          <Text role="heading" style={styles.heading}>
            Scheduled Services
          </Text>
          {isBundlePending && (
            <View style={styles.buttons}>
              <View style={styles.button}>
                <FormButton title="Confirm" color="green" onPress={onConfirmPress} />
              </View>
              <View style={styles.button}>
                <FormButton title="Reset" color="red" onPress={onResetPress} />
              </View>
            </View>
          )}
        </View>
        <SectionList
          sections={sections}
          keyExtractor={serviceKey}
          renderItem={this.renderService}
          renderSectionHeader={({ section }) => <ServiceSectionHeader title={section.title} />}
          stickySectionHeadersEnabled={false}
          contentContainerStyle={styles.end}
        />
      </>
    );
  }
}

const styles = StyleSheet.create({
  // With a large font, the buttons wrap below the heading.
  top: {
    minHeight: 62,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: 10,
    paddingVertical: 8,
    paddingHorizontal: 10,
  },
  heading: {
    flex: 1,
    minWidth: 130,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontWeight: 'bold',
    fontSize: 18,
    color: COLOR.BLACK_COLOR,
  },
  buttons: { minWidth: 200, flexDirection: 'row', gap: 8 },
  button: { flexGrow: 1, minWidth: 96 },
  end: { paddingBottom: 30 },
});
