import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { SvgIconView } from '../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';

const isTablet = isTabletOrIpad();

export interface ModuleTile {
  icon: string;
  title: string;
  provider?: string | undefined;
  onPress: () => void;
}

/** Shows a tile for each module that the user can open. */
export function ModuleTiles({ tiles }: { tiles: readonly ModuleTile[] }): ReactNode {
  return (
    <View style={styles.tiles}>
      {tiles.map(({ icon, title, provider, onPress }) => (
        <Pressable
          key={title}
          role="button"
          aria-label={title}
          style={({ pressed }) => [styles.tile, pressed && styles.pressed]}
          onPress={onPress}
        >
          <SvgIconView iconName={icon} moreSize={isTablet ? 92 : 64} />
          <Text style={styles.title}>{title}</Text>
          {/* On tablets, the tiles are side by side. A blank line in place of a missing provider keeps all titles at the
              same height. */}
          {(isTablet || Boolean(provider)) && <Text style={styles.provider}>{provider || ' '}</Text>}
        </Pressable>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  tiles: {
    flexDirection: isTablet ? 'row' : 'column',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 24,
  },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    width: isTablet ? 260 : 240,
    minHeight: isTablet ? 240 : 150,
    padding: 16,
    gap: 8,
    borderRadius: 8,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 1px 6px #00000040',
  },
  pressed: { opacity: 0.6 },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.XXL_22, color: COLOR.PRIMARY_GREY_3 },
  provider: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_6,
  },
});
