import { Component, type ComponentRef, createRef, type ReactNode, type RefObject } from 'react';
import { Dimensions, type EventSubscription, Pressable, StyleSheet, View } from 'react-native';

import { forgetLayer } from '../platform/latePresses';
import { Layer } from '../platform/Layer';
import { COLOR } from '../shell/constants';
import { type Box, popoverPlace, type Size } from './dialogs/popoverPlace';

/** What a control needs that opens a popover beside itself. */
export interface PopoverControl {
  ref: RefObject<ComponentRef<typeof View> | null>;
  isOpen: boolean;
  open: () => void;
}

interface Props {
  /** Of the popover, for who can't see what it belongs to. */
  label?: string;
  sizeOf: (control: Box, screen: Size) => Size;
  renderControl: (control: PopoverControl) => ReactNode;
  renderContent: (close: () => void, size: Size) => ReactNode;
}

interface State {
  /** Where the control stands while the popover is open. */
  anchor: Box | null;
}

/** Opens beside its control, and closes with a tap elsewhere or when the device is turned. */
export class Popover extends Component<Props, State> {
  override state: State = { anchor: null };

  private readonly control = createRef<ComponentRef<typeof View>>();
  private rotation?: EventSubscription;

  override componentDidMount(): void {
    this.rotation = Dimensions.addEventListener('change', this.handleClose);
  }

  override componentWillUnmount(): void {
    this.rotation?.remove();
  }

  private handleOpen = (): void => {
    this.control.current?.measureInWindow((x, y, width, height) => {
      this.setState({ anchor: { x, y, width, height } });
    });
  };

  private handleClose = (): void => {
    this.setState({ anchor: null });
  };

  private handleOutside = (): void => {
    forgetLayer();
    this.handleClose();
  };

  private renderPopover(anchor: Box): ReactNode {
    const { label, sizeOf, renderContent } = this.props;
    const screen = Dimensions.get('window');
    const size = sizeOf(anchor, screen);
    return (
      <Layer isVisible aria-label={label} onRequestClose={this.handleClose}>
        <View style={[styles.popover, { width: size.width }, popoverPlace(anchor, size, screen)]}>
          {renderContent(this.handleClose, size)}
        </View>
        {/* Behind the popover, but after it for who goes from control to control. */}
        <Pressable role="button" aria-label="Close" style={StyleSheet.absoluteFill} onPress={this.handleOutside} />
      </Layer>
    );
  }

  override render(): ReactNode {
    const { anchor } = this.state;
    return (
      <>
        {this.props.renderControl({ ref: this.control, isOpen: anchor !== null, open: this.handleOpen })}
        {anchor && this.renderPopover(anchor)}
      </>
    );
  }
}

const styles = StyleSheet.create({
  popover: {
    position: 'absolute',
    zIndex: 1,
    borderRadius: 4,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 2px 10px #00000080',
  },
});
