import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { HeaderBar } from '../../components/headers/HeaderBar';
import { MenuButton } from '../../components/headers/MenuButton';
import { IconButton } from '../../components/IconButton';
import { leftChevronIcon } from '../../components/icons/controlIcons';
import { onBackPress } from '../../platform/backButton';
import { lockToPortrait } from '../../platform/orientation';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import type { Navigation } from '../../shell/navigationUtils';

interface Props {
  title: string;
  navigation: Navigation;
  /** Whether to show the button that opens the drawer. */
  hasMenu?: boolean;
  children: ReactNode;
}

/** Read-only page that is opened from a resident's menu on phones. */
export class PhonePage extends Component<Props> {
  private stopListening?: () => void;

  override componentDidMount(): void {
    lockToPortrait();
    this.stopListening = onBackPress(this.handleBack);
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  private handleBack = (): boolean => {
    this.props.navigation.goBack();
    return true;
  };

  override render(): ReactNode {
    const { title, navigation, hasMenu = false, children } = this.props;
    return (
      <View style={styles.screen}>
        <HeaderBar
          leftComponent={
            <View style={styles.buttons}>
              {hasMenu && <MenuButton navigation={navigation} />}
              <IconButton
                label="Back"
                iconName={leftChevronIcon(COLOR.PRIMARY_WHITE)}
                size={26}
                onPress={this.handleBack}
              />
            </View>
          }
          centerComponent={
            <Text role="heading" numberOfLines={2} style={styles.title}>
              {title}
            </Text>
          }
        />
        {children}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 16 },
  title: {
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.XL_20,
    textAlign: 'center',
    color: COLOR.PRIMARY_WHITE,
  },
});
