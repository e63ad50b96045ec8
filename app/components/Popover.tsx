import { Component, type ComponentRef, createRef, type ReactNode, type RefObject } from 'react';
import { Dimensions, type EventSubscription, Pressable, StyleSheet, View } from 'react-native';

import { forgetLayer } from '../platform/latePresses';
import { Layer } from '../platform/Layer';
import { COLOR } from '../shell/constants';
import { type Box, popoverPlace, type Size } from './dialogs/popoverPlace';

/** Passed to `renderControl`. Attach `ref` to the control because the popover is positioned next to it. */
export interface PopoverControl {
  ref: RefObject<ComponentRef<typeof View> | null>;
  isOpen: boolean;
  open: () => void;
}

interface Props {
  /** Accessibility label of the popover. */
  label?: string;
  sizeOf: (control: Box, screen: Size) => Size;
  renderControl: (control: PopoverControl) => ReactNode;
  renderContent: (close: () => void, size: Size) => ReactNode;
}

interface State {
  /** Position of the control on the screen. Null while the popover is closed. */
  anchor: Box | null;
}

/** Popover below or above its control. Closes after a tap outside it or when the device is rotated. */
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
        {/* Rendered after the popover so screen readers and the Tab key reach the popover first. */}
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
