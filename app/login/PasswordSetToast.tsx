import { Component, type ReactNode } from 'react';
import { Animated, StyleSheet, View } from 'react-native';

import { IconButton } from '../components/IconButton';
import { checkCircleIcon, closeIcon } from '../components/icons/controlIcons';
import { SvgIconView } from '../components/SvgIconView';
import { SpokenText } from '../platform/SpokenText';
import { COLOR, CONFIG, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { processValues } from '../shell/processValues';

const SLIDE_TIME = 350;
const SHOWN_FOR = 3000;
const isTablet = isTabletOrIpad();

/** Slides in from the top after a password change. If several are mounted, only the most recent one appears. */
export class PasswordSetToast extends Component<object, { isShowing: boolean }> {
  override state = { isShowing: false };

  private readonly position = new Animated.Value(0);
  private timer?: ReturnType<typeof setTimeout>;

  override componentDidMount(): void {
    processValues.callCustomToast = this.show;
  }

  override componentWillUnmount(): void {
    clearTimeout(this.timer);
    if (processValues.callCustomToast === this.show) delete processValues.callCustomToast;
  }

  private show = (): void => {
    if (this.state.isShowing) return;
    this.setState({ isShowing: true });
    this.slideTo(1);
    this.timer = setTimeout(this.hide, SHOWN_FOR);
  };

  private hide = (): void => {
    clearTimeout(this.timer);
    this.slideTo(0, () => this.setState({ isShowing: false }));
  };

  private slideTo(toValue: number, onEnd?: () => void): void {
    Animated.timing(this.position, { toValue, duration: SLIDE_TIME, useNativeDriver: false }).start(onEnd);
  }

  override render(): ReactNode {
    if (!this.state.isShowing) return null;
    const translateY = this.position.interpolate({ inputRange: [0, 0.3, 1], outputRange: [-270, -150, 0] });
    return (
      <Animated.View pointerEvents="box-none" style={[styles.place, { transform: [{ translateY }] }]}>
        <View style={styles.box}>
          <SvgIconView iconName={checkCircleIcon(COLOR.PRIMARY_WHITE)} moreSize={32} />
          <SpokenText role="status" style={styles.text}>
            Your Password has been set.
          </SpokenText>
          <IconButton
            label="Close"
            iconName={closeIcon(COLOR.PRIMARY_WHITE)}
            size={18}
            style={styles.close}
            onPress={this.hide}
          />
        </View>
      </Animated.View>
    );
  }
}

const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    top: CONFIG.DEFAULT_HEADER_HEIGHT + 8,
    left: 0,
    right: 0,
    zIndex: 1000,
    alignItems: 'center',
  },
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    width: isTablet ? 430 : '90%',
    height: 100,
    paddingHorizontal: 20,
    gap: 16,
    borderRadius: 6,
    backgroundColor: COLOR.GREEN_COLOR,
  },
  text: {
    flexShrink: 1,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_WHITE,
  },
  close: { position: 'absolute', top: 10, right: 10 },
});
