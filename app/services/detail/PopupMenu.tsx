import { Fragment, type ReactNode, use } from 'react';
import { Pressable, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { TapCover } from '../../components/TapCover';
import { Layer } from '../../platform/Layer';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';

interface Entry {
  title: string;
  onPress?: () => void;
}

interface Props {
  data: readonly Entry[];
  visible: boolean;
  /** Called with `false` when the menu closes. */
  onVisible: (isVisible: boolean) => void;
  onClosed?: () => void;
  /** Distance from the top of the screen, excluding the status bar. */
  top?: number;
  right?: number;
  left?: number;
  contentStyle?: StyleProp<ViewStyle>;
}

/** Small menu at the edge of the screen. Any tap closes it. */
export function PopupMenu(props: Props): ReactNode {
  const { data, visible, onVisible, onClosed, top = isIOS ? 55 : 42, left, contentStyle } = props;
  const right = props.right ?? (left === undefined ? 5 : undefined);
  const insets = use(SafeAreaInsetsContext);

  const close = (): void => {
    onVisible(false);
    onClosed?.();
  };
  const choose = ({ onPress }: Entry): void => {
    onPress?.();
    close();
  };

  return (
    <Layer isVisible={visible} isFading aria-label="Add" onRequestClose={close}>
      <Pressable aria-hidden style={StyleSheet.absoluteFill} onPress={close} />
      {/* Blocks the second tap of a double tap, which would close the menu again. The entries respond immediately. */}
      <TapCover />
      <View role="menu" style={[styles.box, { top: top + (insets?.top ?? 0), left, right }, contentStyle]}>
        {data.map((entry, position) => (
          <Fragment key={entry.title}>
            {position > 0 && <View style={styles.line} />}
            <Pressable
              role="menuitem"
              style={({ pressed }) => [styles.entry, pressed && styles.pressed]}
              onPress={() => choose(entry)}
            >
              <Text style={styles.title}>{entry.title}</Text>
            </Pressable>
          </Fragment>
        ))}
      </View>
    </Layer>
  );
}

const styles = StyleSheet.create({
  box: {
    position: 'absolute',
    borderRadius: 6,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 2px 10px #00000080',
  },
  entry: { paddingVertical: 15, paddingHorizontal: 20 },
  pressed: { backgroundColor: COLOR.PRIMARY_GREY_F2 },
  title: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 16, textAlign: 'center', color: COLOR.PRIMARY_GREY_6 },
  line: { height: 0.5, marginHorizontal: 6, backgroundColor: COLOR.PRIMARY_GREY_9 },
});
