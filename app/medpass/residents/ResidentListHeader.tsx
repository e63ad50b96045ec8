import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { CommunityClock } from '../../components/headers/CommunityClock';
import { HeaderBar } from '../../components/headers/HeaderBar';
import { MenuButton } from '../../components/headers/MenuButton';
import { ResidentSearchBar } from '../../components/headers/ResidentSearchBar';
import { SearchBarStrip } from '../../components/headers/SearchBarStrip';
import { TouchArea } from '../../components/TouchArea';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import type { Navigation } from '../../shell/navigationUtils';

const SIZE = 26;

interface Props {
  navigation: Navigation;
  provider_Name: string;
  /** Undefined while the search bar is closed. */
  searchText?: string | undefined;
  onSearchChangeText: (text: string) => void;
  openSearchBox: () => void;
  closeSearchBox: () => void;
  /** Sort button (phones only). */
  sort: ReactNode;
}

export function ResidentListHeader({
  navigation,
  provider_Name,
  searchText,
  onSearchChangeText,
  openSearchBox,
  closeSearchBox,
  sort,
}: Props): ReactNode {
  if (searchText !== undefined) {
    return (
      <View>
        <SearchBarStrip />
        <ResidentSearchBar
          isTablet={isTabletOrIpad()}
          searchText={searchText}
          closeSearchBox={closeSearchBox}
          onSearchChangeText={onSearchChangeText}
        />
      </View>
    );
  }
  return (
    <HeaderBar
      leftComponent={<MenuButton navigation={navigation} />}
      centerComponent={
        <>
          <Text role="heading" numberOfLines={1} style={styles.provider}>
            {provider_Name || 'Med Provider'}
          </Text>
          <CommunityClock />
        </>
      }
      rightComponent={
        <View style={styles.buttons}>
          <TouchArea label="Search" height={SIZE} width={SIZE} onPress={openSearchBox}>
            <Image source={ICON.SEARCH_ICON} style={styles.search} />
          </TouchArea>
          {sort}
        </View>
      }
    />
  );
}

const styles = StyleSheet.create({
  provider: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.XL_20, color: COLOR.PRIMARY_WHITE },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  search: { width: SIZE, height: SIZE, tintColor: COLOR.PRIMARY_WHITE },
});
