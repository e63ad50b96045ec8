import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { Dimensions, type EventSubscription, Image, Modal, Pressable, StyleSheet, Text, View } from 'react-native';

import { type Box, popoverPlace } from '../../components/dialogs/popoverPlace';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import { type ResidentSort, SORT_LABELS, type SortKey } from './residentSort';

const isTablet = isTabletOrIpad();
const WIDTH = 170;
const ROW_HEIGHT = 44;
const HEIGHT = ROW_HEIGHT * (isTablet ? 4 : 5);
const KEYS = Object.keys(SORT_LABELS) as SortKey[];
/** Among all residents they would leave most without an order. */
const DUE_KEYS: readonly SortKey[] = ['Next_Due', 'Result_Due'];

interface Props extends ResidentSort {
  isActiveResident: boolean;
  isDisabled: boolean;
  onChoose: (key: SortKey) => void;
}

interface State {
  /** Where the button stands while its list is open. */
  anchor: Box | null;
}

/** Stays open while a key is chosen: a second tap turns the order round. */
export class ResidentSortDropDown extends Component<Props, State> {
  override state: State = { anchor: null };

  private readonly button = createRef<ComponentRef<typeof View>>();
  private rotation?: EventSubscription;

  override componentDidMount(): void {
    this.rotation = Dimensions.addEventListener('change', this.handleClose);
  }

  override componentWillUnmount(): void {
    this.rotation?.remove();
  }

  private handleOpen = (): void => {
    this.button.current?.measureInWindow((x, y, width, height) => this.setState({ anchor: { x, y, width, height } }));
  };

  private handleClose = (): void => this.setState({ anchor: null });

  private renderKey = (key: SortKey): ReactNode => {
    const { sortBy, sortingOrder, isActiveResident, onChoose } = this.props;
    const isChosen = key === sortBy;
    const isDisabled = isActiveResident && DUE_KEYS.includes(key);
    return (
      <Pressable
        key={key}
        role="radio"
        aria-checked={isChosen}
        disabled={isDisabled}
        style={[styles.row, isChosen && isTablet && styles.chosen, isDisabled && styles.disabled]}
        onPress={() => onChoose(key)}
      >
        <Text style={[styles.text, isChosen && styles.bold]}>{SORT_LABELS[key]}</Text>
        {isChosen && (
          <Image
            alt={sortingOrder ? 'ascending' : 'descending'}
            source={sortingOrder ? ICON.ARROW_UP : ICON.ARROW_DOWN}
            resizeMode="contain"
            style={styles.arrow}
          />
        )}
      </Pressable>
    );
  };

  private renderList(anchor: Box): ReactNode {
    const place = popoverPlace(anchor, { width: WIDTH, height: HEIGHT }, Dimensions.get('window'));
    return (
      <Modal
        transparent
        supportedOrientations={['portrait', 'landscape']}
        aria-label="Sort by"
        onRequestClose={this.handleClose}
      >
        <View role="radiogroup" style={[styles.list, place]}>
          {!isTablet && <Text style={[styles.text, styles.bold, styles.heading]}>Sort by</Text>}
          {KEYS.map(this.renderKey)}
        </View>
        <Pressable role="button" aria-label="Close" style={StyleSheet.absoluteFill} onPress={this.handleClose} />
      </Modal>
    );
  }

  override render(): ReactNode {
    const { anchor } = this.state;
    return (
      <>
        <Pressable
          ref={this.button}
          role="button"
          aria-label="Sort By"
          aria-expanded={anchor !== null}
          disabled={this.props.isDisabled}
          style={isTablet ? styles.pill : styles.icon}
          onPress={this.handleOpen}
        >
          {isTablet ? (
            <>
              <Text style={styles.text}>Sort By</Text>
              <View>
                <Image source={ICON.ARROW_DROP_UP} style={styles.sign} />
                <Image source={ICON.ARROW_DROP_DOWN} style={styles.sign} />
              </View>
            </>
          ) : (
            <Image source={ICON.SORT_ICON} style={styles.sortIcon} />
          )}
        </Pressable>
        {anchor && this.renderList(anchor)}
      </>
    );
  }
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 44,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: 22,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  sign: { width: 12, height: 8, resizeMode: 'contain' },
  icon: { alignItems: 'center', justifyContent: 'center', width: 44, height: 44 },
  sortIcon: { width: 24, height: 24, tintColor: COLOR.PRIMARY_WHITE },
  list: {
    position: 'absolute',
    zIndex: 1,
    width: WIDTH,
    borderRadius: 4,
    backgroundColor: COLOR.PRIMARY_WHITE,
    boxShadow: '0 2px 10px #00000080',
  },
  heading: { height: ROW_HEIGHT, lineHeight: ROW_HEIGHT, paddingHorizontal: 14 },
  row: {
    // Phones have the arrow in front of the text.
    flexDirection: isTablet ? 'row' : 'row-reverse',
    justifyContent: isTablet ? 'space-between' : 'flex-end',
    alignItems: 'center',
    gap: 8,
    height: ROW_HEIGHT,
    paddingHorizontal: 14,
  },
  chosen: { backgroundColor: 'rgba(216, 216, 226, 1)' },
  disabled: { opacity: 0.5 },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  bold: { fontFamily: FONT_FAMILY_MOBILE.BOLD },
  arrow: { width: 16, height: 16 },
});
