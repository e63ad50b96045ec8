import { Component, type ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { TouchArea } from '../components/TouchArea';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { ProviderList } from './ProviderList';
import type { ProviderChoice } from './ProviderRow';

const isTablet = isTabletOrIpad();

interface ModuleProviders {
  heading: 'EMAR' | 'Services';
  title: string;
  providers: readonly ProviderChoice[];
  selected: string | number | null;
  /** Called without an id to select nobody. */
  onSelect: (id?: string | number) => void;
}

interface Props {
  modules: readonly [ModuleProviders, ModuleProviders];
}

/** Both modules' providers, of whom one may be selected: side by side, or one behind the other on phones. */
export class ProviderTabs extends Component<Props, { open: number }> {
  override state = { open: 0 };

  private renderList({ title, providers, selected, onSelect }: ModuleProviders): ReactNode {
    return (
      <ProviderList
        title={title}
        providers={providers}
        selected={selected}
        onPress={(id) => {
          if (id !== selected) onSelect(id);
          else if (!isTablet) onSelect();
        }}
      />
    );
  }

  private renderColumn(module: ModuleProviders): ReactNode {
    return (
      <View key={module.heading} style={styles.column}>
        <View style={styles.columnHeader}>
          <Text role="heading" style={styles.heading}>
            {module.heading}
          </Text>
          {module.selected !== null && (
            <View style={styles.selection}>
              <Text style={styles.count}>1 Selected</Text>
              <TouchArea height={24} onPress={() => module.onSelect()}>
                <Text style={styles.clear}>Clear</Text>
              </TouchArea>
            </View>
          )}
        </View>
        {this.renderList(module)}
      </View>
    );
  }

  private renderTabs(): ReactNode {
    const { open } = this.state;
    const { modules } = this.props;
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
        {this.renderList(open === 0 ? modules[0] : modules[1])}
      </View>
    );
  }

  override render(): ReactNode {
    if (!isTablet) return this.renderTabs();
    return <View style={styles.columns}>{this.props.modules.map((module) => this.renderColumn(module))}</View>;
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
