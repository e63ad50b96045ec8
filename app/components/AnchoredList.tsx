import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import {
  Dimensions,
  type EventSubscription,
  Modal,
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewStyle,
} from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { type Box, popoverPlace, roomBeside } from './dialogs/popoverPlace';

const ROW_HEIGHT = 44;
const TALLEST = 6.5 * ROW_HEIGHT;

export interface ListItem {
  value: string;
  text: string;
}

interface Props {
  /** What is chosen here, for who can't see the label beside the box. */
  label: string;
  items: readonly ListItem[];
  /** The chosen item's value. With an array several can be chosen, and the list stays open for it. */
  chosen: string | readonly string[];
  onSelect: (value: string) => void;
  /** Stands in the list while it has no items. */
  emptyText?: string;
  /** The list is as wide as its box, or this wide where that is more. */
  minWidth?: number;
  isDisabled?: boolean;
  /** Of the box. */
  style?: StyleProp<ViewStyle>;
  /** What the box shows. */
  children: ReactNode;
}

interface State {
  /** Where the box stands while its list is open. */
  anchor: Box | null;
}

/** A box that opens a list of choices. */
export class AnchoredList extends Component<Props, State> {
  override state: State = { anchor: null };

  private readonly box = createRef<ComponentRef<typeof View>>();
  private rotation?: EventSubscription;

  override componentDidMount(): void {
    this.rotation = Dimensions.addEventListener('change', this.handleClose);
  }

  override componentWillUnmount(): void {
    this.rotation?.remove();
  }

  private handleOpen = (): void => {
    this.box.current?.measureInWindow((x, y, width, height) => {
      this.setState({ anchor: { x, y, width, height } });
    });
  };

  private handleClose = (): void => {
    this.setState({ anchor: null });
  };

  private select(value: string): void {
    if (typeof this.props.chosen === 'string') this.handleClose();
    this.props.onSelect(value);
  }

  private renderItem = ({ value, text }: ListItem): ReactNode => {
    const { chosen } = this.props;
    const isSingle = typeof chosen === 'string';
    const isChosen = isSingle ? chosen === value : chosen.includes(value);
    return (
      <Pressable
        key={value}
        role={isSingle ? 'radio' : 'checkbox'}
        aria-checked={isChosen}
        style={({ pressed }) => [styles.row, (isChosen || pressed) && styles.chosen]}
        onPress={() => this.select(value)}
      >
        <Text style={styles.text}>{text}</Text>
      </Pressable>
    );
  };

  private renderList(anchor: Box): ReactNode {
    const { label, items, emptyText = '', minWidth = 0 } = this.props;
    const screen = Dimensions.get('window');
    const width = Math.max(anchor.width, minWidth);
    const height = Math.min(Math.max(items.length, 1) * ROW_HEIGHT, TALLEST, roomBeside(anchor, screen));
    return (
      <Modal
        transparent
        supportedOrientations={['portrait', 'landscape']}
        aria-label={label}
        onRequestClose={this.handleClose}
      >
        <View style={[styles.list, { width, maxHeight: height }, popoverPlace(anchor, { width, height }, screen)]}>
          <ScrollView keyboardShouldPersistTaps="handled">
            {items.length === 0 ? <Text style={[styles.text, styles.empty]}>{emptyText}</Text> : null}
            {items.map(this.renderItem)}
          </ScrollView>
        </View>
        {/* Behind the list, but after it for who goes from control to control. */}
        <Pressable role="button" aria-label="Close" style={StyleSheet.absoluteFill} onPress={this.handleClose} />
      </Modal>
    );
  }

  override render(): ReactNode {
    const { label, isDisabled = false, style, children } = this.props;
    const { anchor } = this.state;
    return (
      <>
        <Pressable
          ref={this.box}
          role="button"
          aria-label={label}
          aria-expanded={anchor !== null}
          disabled={isDisabled}
          style={style}
          onPress={this.handleOpen}
        >
          {children}
        </Pressable>
        {anchor && this.renderList(anchor)}
      </>
    );
  }
}

const styles = StyleSheet.create({
  list: {
    position: 'absolute',
    zIndex: 1,
    borderRadius: 4,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 2px 10px #00000080',
  },
  row: { justifyContent: 'center', minHeight: ROW_HEIGHT, paddingVertical: 4, paddingHorizontal: 12 },
  chosen: { backgroundColor: '#D8D8E2' },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  empty: { padding: 12 },
});
