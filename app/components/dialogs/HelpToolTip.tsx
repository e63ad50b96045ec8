import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { Dimensions, type EventSubscription, Modal, Pressable, StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { exclamationIcon, questionIcon } from '../icons/controlIcons';
import { type Box, popoverPlace } from './popoverPlace';
import { SvgIconView } from '../SvgIconView';
import { TouchArea } from '../TouchArea';

const SIZE = 20;
const WIDTH = 250;

interface Props {
  /** The field that it helps with. */
  label: string;
  message: string;
  /** The red mark of a field that is filled in wrongly. */
  exclamIcon?: boolean;
  toolTipHt?: number;
}

interface State {
  /** Where the icon stands while its message is shown. */
  anchor: Box | null;
}

export class HelpToolTip extends Component<Props, State> {
  override state: State = { anchor: null };

  private readonly icon = createRef<ComponentRef<typeof View>>();
  private rotation?: EventSubscription;

  override componentDidMount(): void {
    this.rotation = Dimensions.addEventListener('change', this.handleClose);
  }

  override componentWillUnmount(): void {
    this.rotation?.remove();
  }

  private handlePress = (): void => {
    this.icon.current?.measureInWindow((x, y, width, height) => {
      this.setState({ anchor: { x, y, width, height } });
    });
  };

  private handleClose = (): void => {
    this.setState({ anchor: null });
  };

  private renderPopover(anchor: Box): ReactNode {
    const { message, toolTipHt: height = 50 } = this.props;
    const place = popoverPlace(anchor, { width: WIDTH, height }, Dimensions.get('window'));
    return (
      <Modal transparent supportedOrientations={['portrait', 'landscape']} onRequestClose={this.handleClose}>
        <Pressable role="button" aria-label="Close" style={StyleSheet.absoluteFill} onPress={this.handleClose} />
        <View style={[styles.popover, { minHeight: height }, place]}>
          <Text style={styles.message}>{message}</Text>
        </View>
      </Modal>
    );
  }

  override render(): ReactNode {
    const { label, exclamIcon = false } = this.props;
    const { anchor } = this.state;
    return (
      <View ref={this.icon}>
        <TouchArea
          label={`${label}: ${exclamIcon ? 'Error' : 'Help'}`}
          height={SIZE}
          width={SIZE}
          onPress={this.handlePress}
        >
          <View style={[styles.icon, exclamIcon && styles.errorIcon]}>
            <SvgIconView iconName={exclamIcon ? exclamationIcon : questionIcon} moreSize={exclamIcon ? 15 : 12} />
          </View>
        </TouchArea>
        {anchor && this.renderPopover(anchor)}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  icon: {
    width: SIZE,
    height: SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SIZE / 2,
    backgroundColor: '#71a9d8',
  },
  errorIcon: { backgroundColor: '#FF0000' },
  popover: {
    position: 'absolute',
    width: WIDTH,
    justifyContent: 'center',
    paddingVertical: 8,
    paddingHorizontal: 10,
    borderRadius: 6,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 2px 10px #00000080',
  },
  message: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 15, color: COLOR.PRIMARY_GREY_3 },
});
