import { Component, type ReactNode } from 'react';
import { FlatList, Image, StyleSheet, TextInput, View } from 'react-native';

import { ToggleSwitch } from '../../components/ToggleSwitch';
import { COLOR, FONT_FAMILY_MOBILE, NO_OUTLINE } from '../../shell/constants';
import { ICON } from '../../shell/icons';
import { GENERIC_STRINGS } from '../../shell/texts/loginTexts';
import type { ServiceTypeEntry } from '../servicesContracts';
import type { ServiceTypeEntries } from './serviceTypeEntries';
import { ServiceTypeRow } from './ServiceTypeRow';

interface Props extends ServiceTypeEntries {
  onServiceTypePress: (serviceType: ServiceTypeEntry) => void;
}

interface State {
  searchText: string;
  /** Whether to include service types of other providers. */
  isAllShown: boolean;
}

/** Service types that can be recorded without being planned. Initially shows only those of the selected provider. */
export class ServiceTypeList extends Component<Props, State> {
  override state: State = { searchText: '', isAllShown: false };

  private handleSearch = (searchText: string): void => this.setState({ searchText });

  private handleShowAllToggle = (): void => {
    this.setState(({ isAllShown }) => ({ isAllShown: !isAllShown, searchText: '' }));
  };

  private matchingItems(): readonly ServiceTypeEntry[] {
    const { searchText, isAllShown } = this.state;
    const searched = searchText.toLowerCase();
    const listed = isAllShown ? this.props.all : this.props.ofProvider;
    return listed.filter(({ Description }) => Description.toLowerCase().includes(searched));
  }

  private renderSearch(): ReactNode {
    const { searchText, isAllShown } = this.state;
    return (
      <View style={styles.top}>
        <View style={styles.search}>
          <Image source={ICON.SEARCH_ICON} style={styles.icon} />
          <TextInput
            aria-label={GENERIC_STRINGS.SEARCH_BAR_PLACEHOLDER}
            placeholder={GENERIC_STRINGS.SEARCH_BAR_PLACEHOLDER}
            placeholderTextColor={COLOR.PRIMARY_GREY_6}
            autoCorrect={false}
            value={searchText}
            style={styles.text}
            onChangeText={this.handleSearch}
          />
        </View>
        <ToggleSwitch label="Show All" isToggled={isAllShown} onToggle={this.handleShowAllToggle} />
      </View>
    );
  }

  override render(): ReactNode {
    const { all, onServiceTypePress } = this.props;
    return (
      <>
        {all.length > 0 && this.renderSearch()}
        <FlatList
          data={this.matchingItems()}
          keyExtractor={({ Code }) => Code}
          renderItem={({ item }) => <ServiceTypeRow item={item} onPress={onServiceTypePress} />}
          keyboardShouldPersistTaps="handled"
          persistentScrollbar
          style={styles.list}
        />
      </>
    );
  }
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 10, paddingVertical: 6 },
  search: {
    flex: 1,
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 10,
    borderRadius: 6,
    backgroundColor: COLOR.PRIMARY_GREY_F2,
  },
  icon: { width: 20, height: 20 },
  text: {
    flex: 1,
    minWidth: 0,
    height: '100%',
    ...NO_OUTLINE,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: 17,
    color: COLOR.BLACK_COLOR,
  },
  list: { flex: 1 },
});
