import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { AppIcons } from '../components/icons/appIcons';
import { rightChevronIcon } from '../components/icons/controlIcons';
import { SvgIconView } from '../components/SvgIconView';
import type { CommunityEntry } from '../emar/types';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { Card } from './Card';

const isTablet = isTabletOrIpad();

interface Props {
  community: CommunityEntry;
  /** Whether a community is being opened. The rows ignore taps in the meantime. */
  isChoosing: boolean;
  onPress: (community: CommunityEntry) => void;
}

export function CommunityListItem({ community, isChoosing, onPress }: Props): ReactNode {
  return (
    <Card>
      <Pressable
        role="button"
        disabled={isChoosing}
        style={({ pressed }) => [styles.row, !isTablet && styles.tile, pressed && styles.pressed]}
        onPress={() => onPress(community)}
      >
        <SvgIconView iconName={AppIcons.communityIcon} moreSize={44} />
        <View style={styles.texts}>
          <Text style={styles.name}>{community.name}</Text>
          <Text style={styles.code}>{`Community Code: ${community.id} `}</Text>
        </View>
        <SvgIconView iconName={rightChevronIcon(COLOR.PRIMARY_GREY_9)} moreSize={24} />
      </Pressable>
    </Card>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', padding: 14, gap: 14 },
  tile: {
    marginVertical: 5,
    marginHorizontal: 10,
    borderRadius: 6,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 1px 4px #00000040',
  },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, gap: 4 },
  name: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
  code: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_6,
  },
});
