import type { ReactNode } from 'react';
import { FlatList, StyleSheet, Text, View } from 'react-native';

import { NoDataFound } from '../components/NoDataFound';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { PROVIDER_SCREEN_TEXT } from '../shell/texts/loginTexts';
import { type ProviderChoice, ProviderRow } from './ProviderRow';

interface Props {
  title: string;
  providers: readonly ProviderChoice[];
  /** Absent where a tap starts at once; null while nothing is selected. */
  selected?: string | number | null;
  onPress: (id: string | number) => void;
}

/** The providers of one module whose shift is current. */
export function ProviderList({ title, providers, selected, onPress }: Props): ReactNode {
  if (providers.length === 0) return <NoDataFound message={PROVIDER_SCREEN_TEXT.NO_PROVIDER} />;
  return (
    <FlatList
      data={providers}
      extraData={selected}
      keyExtractor={({ id }) => String(id)}
      stickyHeaderIndices={[0]}
      ListHeaderComponent={
        <View style={styles.header}>
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
          {isTabletOrIpad() && <Text style={styles.title}>Shift</Text>}
        </View>
      }
      renderItem={({ item }) => (
        <ProviderRow
          provider={item}
          isSelected={selected === undefined ? undefined : selected === item.id}
          onPress={() => onPress(item.id)}
        />
      )}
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
