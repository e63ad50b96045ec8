import { Component, type ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { checkIcon, closeIcon } from '../../components/icons/controlIcons';
import { SvgIconView } from '../../components/SvgIconView';
import { TapCover } from '../../components/TapCover';
import { TouchArea } from '../../components/TouchArea';
import type { ButtonNames } from '../../emar/writers/recordItems';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import type { RecordAction } from '../types';
import { RestingPlace } from './RestingPlace';

interface Props {
  /** Labels of the buttons. A button with an empty label is hidden. Undefined if there is nothing to record. */
  names: ButtonNames | undefined;
  onPress: (action: RecordAction) => void;
}

interface State {
  /** The last labels, which the disabled buttons keep after a press. */
  names?: ButtonNames;
  phase: 'open' | 'pressed' | 'resting' | 'away';
}

const isTablet = isTabletOrIpad();
const ICON_SIZE = 18;

interface Offer {
  action: RecordAction;
  title: string;
  color: string;
  icon: ReactNode;
}

function offersOf({ Attempted, NotGiven, GivenOrPoured }: ButtonNames): Offer[] {
  const isPoured = GivenOrPoured === 'Poured';
  const icon = (iconName: string): ReactNode => <SvgIconView iconName={iconName} moreSize={ICON_SIZE} />;
  return [
    {
      action: 'Attempted',
      title: Attempted,
      color: COLOR.PRIMARY_BLUE,
      icon: <Image source={ICON.ATTEMPTED_ICON} style={styles.icon} />,
    },
    { action: 'NotGiven', title: NotGiven, color: '#c62828', icon: icon(closeIcon(COLOR.PRIMARY_WHITE)) },
    {
      action: isPoured ? 'Poured' : 'Given',
      title: isPoured ? 'POURED' : GivenOrPoured,
      color: '#1b7f2a',
      icon: icon(checkIcon(COLOR.PRIMARY_WHITE)),
    },
  ];
}

/**
 * Buttons that record the selected doses. After a press, they stay visible but disabled for a while, so further presses
 * don't reach what is behind them.
 */
export class ActionBar extends Component<Props, State> {
  override state: State = { phase: 'away' };

  static getDerivedStateFromProps({ names }: Props, { phase }: State): Partial<State> {
    const isPressed = phase === 'pressed';
    if (names) return { names, phase: isPressed ? phase : 'open' };
    return { phase: isPressed || phase === 'resting' ? 'resting' : 'away' };
  }

  private handlePress(action: RecordAction): void {
    this.setState({ phase: 'pressed' });
    this.props.onPress(action);
  }

  private handleRested = (): void => {
    this.setState({ phase: 'away' });
  };

  private renderOffer = ({ action, title, color, icon }: Offer): ReactNode => {
    // Leave a gap for a hidden button, so "Given" never appears where "Not Given" was.
    if (title === '') return <View key={action} style={styles.gap} />;
    const isResting = this.state.phase === 'resting';
    return (
      <TouchArea
        key={action}
        label={title}
        height={44}
        isDisabled={isResting}
        style={[styles.area, isResting && styles.resting]}
        onPress={() => this.handlePress(action)}
      >
        <View style={[styles.button, { backgroundColor: color }]}>
          {icon}
          <Text
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.7}
            maxFontSizeMultiplier={1.3}
            style={styles.title}
          >
            {title}
          </Text>
        </View>
      </TouchArea>
    );
  };

  override render(): ReactNode {
    const { names, phase } = this.state;
    if (!names || phase === 'away') return null;
    return (
      <View role="toolbar" style={styles.bar}>
        {offersOf(names).map(this.renderOffer)}
        {/* Blocks quick taps at first. Otherwise a tap that just misses a half-hidden checkbox would record a dose. */}
        <TapCover />
        {phase === 'resting' && <RestingPlace onOver={this.handleRested} />}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: 8, padding: 8, backgroundColor: COLOR.PRIMARY_WHITE },
  resting: { opacity: 0.35 },
  // On large tablets with large text, long labels can use the space that short ones don't need.
  area: isTablet ? { flexGrow: 1, flexShrink: 1 } : { flex: 1 },
  gap: isTablet ? { width: '31%' } : { flex: 1 },
  button: {
    flexDirection: 'row',
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    paddingHorizontal: 2,
    borderRadius: 4,
  },
  icon: { width: ICON_SIZE, height: ICON_SIZE, tintColor: COLOR.PRIMARY_WHITE },
  title: {
    flexShrink: 1,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: isTablet ? FONT_STYLE.FONT_SIZE.MEDIUM_16 - 2 : FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_WHITE,
  },
});
