import { Component, type ReactNode } from 'react';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';

import { leftChevronIcon } from '../components/icons/controlIcons';
import { onBackPress } from '../platform/backButton';
import { COLOR, CONFIG, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { ICON } from '../shell/icons';
import type { Navigation } from '../shell/navigationUtils';
import { emar } from '../shell/processValues';
import { ABOUT_US_SCREEN_TEXT } from '../shell/texts/loginTexts';
import { TitleBar } from './TitleBar';

const isTablet = isTabletOrIpad();

interface Props {
  navigation: Navigation;
}

/** Shows the app's version and terms. */
export class AboutUs extends Component<Props> {
  private stopListening?: () => void;

  override componentDidMount(): void {
    this.stopListening = onBackPress(() => {
      this.goBack();
      return true;
    });
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  private goBack = (): void => {
    setTimeout(() => emar.syncUpdateHandler?.(), 1_000);
    setTimeout(() => this.props.navigation.goBack(), 0);
  };

  override render(): ReactNode {
    return (
      <View style={styles.screen}>
        <TitleBar
          title="About"
          label="Back"
          isLabelShown
          iconName={leftChevronIcon(COLOR.PRIMARY_WHITE)}
          onLeave={this.goBack}
        />
        <View style={styles.panel}>
          <Text
            style={styles.version}
          >{`Version ${CONFIG.BUILD_NUMBER}. Last Updated ${CONFIG.LAST_BUILD_UPDATE}`}</Text>
          <ScrollView contentContainerStyle={styles.terms}>
            <Image source={ICON.LOGIN_LOGO} resizeMode="contain" style={styles.logo} />
            <Text role="heading" style={styles.heading}>
              {ABOUT_US_SCREEN_TEXT.TEXT_HEADING}
            </Text>
            <Text style={styles.paragraph}>{ABOUT_US_SCREEN_TEXT.TEXT_PARAGRAPH}</Text>
          </ScrollView>
        </View>
      </View>
    );
  }
}

const { MEDIUM_16, LARGE_18 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  panel: {
    flex: 1,
    ...(isTablet && { margin: 24, borderWidth: 1, borderRadius: 4, borderColor: COLOR.PRIMARY_GREY_C }),
  },
  version: {
    padding: 12,
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: MEDIUM_16,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
    backgroundColor: isTablet ? COLOR.PRIMARY_WHITE : COLOR.PRIMARY_GREY_F2,
  },
  terms: { alignItems: 'center', padding: 20, gap: 16 },
  logo: { width: 220, height: 80 },
  heading: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: LARGE_18, textAlign: 'center', color: COLOR.BLACK_COLOR },
  paragraph: {
    maxWidth: 720,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: MEDIUM_16,
    lineHeight: 24,
    color: COLOR.PRIMARY_GREY_3,
  },
});
