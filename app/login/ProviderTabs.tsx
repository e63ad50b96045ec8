import { Component, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { TouchArea } from '../components/TouchArea';
import { type CommunitySettings, isOn, type ShiftProvider } from '../emar/types';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { MedProviderRow } from './MedProviderRow';
import { ProviderList } from './ProviderList';
import { getShiftText, type ProviderChoice, type ServiceShift } from './providerLists';
import { ServiceProviderRow } from './ServiceProviderRow';

const isTablet = isTabletOrIpad();

interface Props {
  medProviders: ProviderChoice<ShiftProvider>;
  services: ProviderChoice<ServiceShift>;
  selectedMedProvider: number | null;
  selectedService: string | null;
  /** Pass null as the ID to clear the selection. */
  selectProvider: (id: string | number | null, isMedication?: boolean) => void;
  settings: CommunitySettings;
}

interface ModuleList {
  heading: 'EMAR' | 'Services';
  hasSelection: boolean;
  clear: () => void;
  list: ReactNode;
}

/** Providers of both modules, side by side on tablets and in tabs on phones. Only one provider can be selected. */
export class ProviderTabs extends Component<Props, { open: number }> {
  override state = { open: 0 };

  /** Returns the props that make a row selectable. To deselect it, tap it again on phones, or "Clear" on tablets. */
  private choice(isSelected: boolean, select: () => void, clear: () => void) {
    return {
      isSelected,
      onPress: () => {
        if (!isSelected) select();
        else if (!isTablet) clear();
      },
    };
  }

  private get modules(): [ModuleList, ModuleList] {
    const { medProviders, services, selectedMedProvider, selectedService, selectProvider, settings } = this.props;
    const isMilitary = isOn(settings.Time_Use_Military_Format);
    const clearMedProvider = (): void => selectProvider(null, true);
    const clearService = (): void => selectProvider(null);
    return [
      {
        heading: 'EMAR',
        hasSelection: selectedMedProvider !== null,
        clear: clearMedProvider,
        list: (
          <ProviderList
            title="Medication Provider"
            choice={medProviders}
            renderProvider={(provider) => (
              <MedProviderRow
                provider={provider}
                isMilitary={isMilitary}
                {...this.choice(
                  provider.Med_Provider_ID === selectedMedProvider,
                  () => selectProvider(provider.Med_Provider_ID, true),
                  clearMedProvider,
                )}
              />
            )}
          />
        ),
      },
      {
        heading: 'Services',
        hasSelection: selectedService !== null,
        clear: clearService,
        list: (
          <ProviderList
            title="Service Provider"
            choice={services}
            renderProvider={(provider) => (
              <ServiceProviderRow
                provider={provider}
                shift={getShiftText(provider, isMilitary)}
                {...this.choice(provider.Code === selectedService, () => selectProvider(provider.Code), clearService)}
              />
            )}
          />
        ),
      },
    ];
  }

  private renderColumn(module: ModuleList): ReactNode {
    return (
      <View key={module.heading} style={styles.column}>
        <View style={styles.columnHeader}>
          <Text role="heading" style={styles.heading}>
            {module.heading}
          </Text>
          {module.hasSelection && (
            <View style={styles.selection}>
              <Text style={styles.count}>1 Selected</Text>
              <TouchArea height={24} onPress={module.clear}>
                <Text style={styles.clear}>Clear</Text>
              </TouchArea>
            </View>
          )}
        </View>
        {module.list}
      </View>
    );
  }

  private renderTabs(): ReactNode {
    const { open } = this.state;
    const { modules } = this;
    return (
      <View style={styles.tabs}>
        <View role="tablist" style={styles.tabBar}>
          {modules.map(({ heading }, index) => (
            <Pressable
              key={heading}
              role="tab"
              aria-selected={open === index}
              style={[styles.tab, open === index && styles.openTab]}
              onPress={() => this.setState({ open: index })}
            >
              <Text style={[styles.heading, open !== index && styles.closedText]}>{heading}</Text>
            </Pressable>
          ))}
        </View>
        {(open === 0 ? modules[0] : modules[1]).list}
      </View>
    );
  }

  override render(): ReactNode {
    if (!isTablet) return this.renderTabs();
    return <View style={styles.columns}>{this.modules.map((module) => this.renderColumn(module))}</View>;
  }
}

const { MEDIUM_16, LARGE_18 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: 'row', gap: 20, padding: 20 },
  column: {
    flex: 1,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  columnHeader: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    alignItems: 'center',
    minHeight: 52,
    padding: 14,
  },
  heading: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: LARGE_18, color: COLOR.PRIMARY_BLUE },
  selection: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  count: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_6 },
  clear: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: MEDIUM_16, color: COLOR.PRIMARY_BLUE },
  tabs: { flex: 1 },
  tabBar: { flexDirection: 'row', backgroundColor: COLOR.PRIMARY_WHITE },
  tab: { flex: 1, alignItems: 'center', paddingVertical: 14, borderBottomWidth: 3, borderColor: COLOR.PRIMARY_GREY_F2 },
  openTab: { borderColor: COLOR.PRIMARY_BLUE },
  closedText: { color: COLOR.PRIMARY_GREY_6 },
});
