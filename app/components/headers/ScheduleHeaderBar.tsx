import { DrawerActions } from '@react-navigation/native';
import { Component, type ReactNode } from 'react';
import { Image, type LayoutChangeEvent, PixelRatio, type StyleProp, Text, View, type ViewStyle } from 'react-native';

import { COLOR } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import type { Navigation } from '../../shell/navigationUtils';
import { CommunityClock } from './CommunityClock';
import { IconButton } from '../IconButton';
import { backArrowIcon, bulletedListIcon, gridIcon } from '../icons/controlIcons';
import { scheduleHeaderStyles } from './scheduleHeaderStyles';
import { TouchArea } from '../TouchArea';
import { UnderStatusBar } from './UnderStatusBar';

const SEARCH_DELAY = 300;
const ICON_SIZE = 28;

export interface ScheduleHeaderBarProps {
  title: string;
  /** Pass "back" to show a back arrow instead of the menu button. */
  showHide?: string;
  navigationObject: Navigation;
  showLayoutSwitcher?: boolean | number;
  isListLayout?: boolean;
  switchListLayout?: () => void;
  /** Pass "hide" to remove the search button. */
  hideSearch?: string;
  onSearchIconClick?: () => void;
  containerStyle?: StyleProp<ViewStyle>;
}

interface State {
  titleLines: number;
}

export class ScheduleHeaderBar extends Component<ScheduleHeaderBarProps, State> {
  override state: State = { titleLines: 1 };

  private searchTimer?: ReturnType<typeof setTimeout>;

  override componentWillUnmount(): void {
    clearTimeout(this.searchTimer);
  }

  private handleTitleLayout = ({ nativeEvent }: LayoutChangeEvent): void => {
    const lineHeight = scheduleHeaderStyles.text.lineHeight * PixelRatio.getFontScale();
    this.setState({ titleLines: Math.round(nativeEvent.layout.height / lineHeight) });
  };

  private handleMenuPress = (): void => {
    this.props.navigationObject.dispatch(DrawerActions.openDrawer());
  };

  private handleBackPress = (): void => {
    setTimeout(() => this.props.navigationObject.goBack(), 0);
  };

  /** Debounced, so several quick taps open the search only once. */
  private handleSearchPress = (): void => {
    clearTimeout(this.searchTimer);
    this.searchTimer = setTimeout(() => this.props.onSearchIconClick?.(), SEARCH_DELAY);
  };

  private renderLeft(): ReactNode {
    if (this.props.showHide === 'back') {
      return (
        <IconButton
          label="Back"
          iconName={backArrowIcon(COLOR.PRIMARY_WHITE)}
          size={ICON_SIZE}
          onPress={this.handleBackPress}
        />
      );
    }
    return (
      <TouchArea label="Menu" height={ICON_SIZE} width={ICON_SIZE} onPress={this.handleMenuPress}>
        <Image source={ICON.MENU_ICON} style={scheduleHeaderStyles.imgMenuIcon} />
      </TouchArea>
    );
  }

  private renderRight(): ReactNode {
    const { showLayoutSwitcher, isListLayout = false, switchListLayout, hideSearch } = this.props;
    const layoutIcon = isListLayout ? bulletedListIcon : gridIcon;
    return (
      <>
        {Number(showLayoutSwitcher) === 1 && (
          <IconButton
            label={isListLayout ? 'Shown as a list' : 'Shown as a grid'}
            iconName={layoutIcon(COLOR.PRIMARY_WHITE)}
            size={ICON_SIZE}
            onPress={() => switchListLayout?.()}
          />
        )}
        {hideSearch !== 'hide' && (
          <TouchArea label="Search" height={ICON_SIZE} width={ICON_SIZE} onPress={this.handleSearchPress}>
            <Image source={ICON.SEARCH_ICON} style={scheduleHeaderStyles.searchImgIcon} />
          </TouchArea>
        )}
      </>
    );
  }

  override render(): ReactNode {
    const { title, containerStyle } = this.props;
    const growth = this.state.titleLines > 1 ? (isIOS ? 10 : 5) : 0;
    const { container } = scheduleHeaderStyles;
    return (
      <UnderStatusBar>
        <View role="banner" style={[container, { minHeight: container.minHeight + growth }, containerStyle]}>
          <View style={scheduleHeaderStyles.backButton}>{this.renderLeft()}</View>
          <View style={scheduleHeaderStyles.title}>
            <Text role="heading" numberOfLines={2} style={scheduleHeaderStyles.text} onLayout={this.handleTitleLayout}>
              {title}
            </Text>
            <View style={scheduleHeaderStyles.subTitle}>
              <CommunityClock />
            </View>
          </View>
          <View style={scheduleHeaderStyles.SearchBar}>{this.renderRight()}</View>
        </View>
      </UnderStatusBar>
    );
  }
}
