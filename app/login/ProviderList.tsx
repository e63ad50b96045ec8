import type { ReactElement, ReactNode } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';

import { NoDataFound } from '../components/NoDataFound';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { PROVIDER_SCREEN_TEXT } from '../shell/texts/loginTexts';
import type { ProviderChoice } from './providerLists';

interface Props<Provider> {
  title: string;
  choice: ProviderChoice<Provider>;
  renderProvider: (provider: Provider) => ReactElement;
  /** Keeps the title visible while the list scrolls. */
  isTitleFixed?: boolean;
}

function getListHeader(title: string): ReactElement {
  return (
    <View style={styles.header}>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {isTabletOrIpad() && <Text style={styles.title}>Shift</Text>}
    </View>
  );
}

/** Lists the providers of one module that are currently on shift. */
export function ProviderList<Provider>({
  title,
  choice: { providers, failure = PROVIDER_SCREEN_TEXT.NO_PROVIDER },
  renderProvider,
  isTitleFixed = true,
}: Props<Provider>): ReactNode {
  if (providers.length === 0) return <NoDataFound message={failure} />;
  return (
    <FlatList
      data={providers}
      keyExtractor={(_provider, position) => String(position)}
      stickyHeaderIndices={isTitleFixed ? [0] : []}
      ListHeaderComponent={getListHeader(title)}
      renderItem={({ item }) => renderProvider(item)}
    />
  );
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingVertical: 10,
    paddingHorizontal: 16,
    backgroundColor: COLOR.PRIMARY_GREY_F2,
  },
  title: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_6,
  },
});
