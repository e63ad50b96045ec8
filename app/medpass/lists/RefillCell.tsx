import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { TouchArea } from '../../components/TouchArea';
import { getRefillStatus } from '../../emar/lists/rowTexts';
import type { MedPassItem } from '../../emar/types';
import type { RefillChoice } from '../../emar/writers/refillWriter';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { scaledSize } from '../../shell/responsiveSize';
import { REFILL_STATUS } from '../../shell/texts/medPassTexts';
import { NOT_STORED_MSG } from '../../shell/texts/narcoticTexts';

const isTablet = isTabletOrIpad();
const SIZE = isTablet
  ? { track: { width: 32, height: 19 }, knob: { width: 14, height: 13 } }
  : {
      track: { width: scaledSize(38), height: scaledSize(19) },
      knob: { width: scaledSize(16), height: scaledSize(16) },
    };

interface SwitchProps {
  switchValue: boolean;
  toggleSwitch: () => void;
}

function RefillSwitch({ switchValue, toggleSwitch }: SwitchProps): ReactNode {
  return (
    <TouchArea
      label={REFILL_STATUS.NEEDS_REFILL}
      checked={switchValue}
      height={SIZE.track.height}
      width={SIZE.track.width}
      onPress={toggleSwitch}
    >
      <View style={[styles.track, switchValue && styles.on]}>
        <View style={styles.knob} />
      </View>
    </TouchArea>
  );
}

interface Props {
  row: MedPassItem;
  /** Saves the choice. Returns whether that succeeded. */
  refill: (row: MedPassItem, choice: RefillChoice) => Promise<boolean>;
  showText: (title: string, text: string) => void;
}

interface State {
  /** The new value while it is being saved. Afterwards, the value in `row` is used again. */
  saving?: boolean | undefined;
}

/** Shows that a refill has been ordered, or a switch for telling the pharmacy that one is needed. */
export class RefillCell extends Component<Props, State> {
  override state: State = {};

  private isNeeded(): boolean {
    return this.state.saving ?? this.props.row.Medication_Detail?.Needs_Refill === true;
  }

  private handleToggle = (): void => {
    if (this.state.saving === undefined) void this.save(!this.isNeeded());
  };

  private async save(isNeeded: boolean): Promise<void> {
    const { row, refill, showText } = this.props;
    this.setState({ saving: isNeeded });
    const isStored = await refill(row, isNeeded ? 'Needs Refill' : 'None');
    this.setState({ saving: undefined });
    if (!isStored) showText('Alert', NOT_STORED_MSG);
  }

  override render(): ReactNode {
    const status = getRefillStatus(this.props.row.Medication_Detail ?? {});
    if (status === REFILL_STATUS.REFILL_ORDERED) return <Text style={[styles.text, styles.alone]}>{status}</Text>;
    return (
      <View style={styles.row}>
        <RefillSwitch switchValue={this.isNeeded()} toggleSwitch={this.handleToggle} />
        <Text style={styles.text}>{REFILL_STATUS.NEEDS_REFILL}</Text>
      </View>
    );
  }
}

const styles = StyleSheet.create({
  row: isTablet
    ? { flexDirection: 'column-reverse', alignItems: 'flex-start', gap: 8 }
    : { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 8, paddingHorizontal: 12 },
  alone: isTablet ? {} : { paddingVertical: 8, paddingHorizontal: 12 },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  track: {
    ...SIZE.track,
    justifyContent: 'center',
    alignItems: 'flex-start',
    paddingHorizontal: 2,
    borderRadius: SIZE.track.height / 2,
    backgroundColor: isTablet ? 'rgb(153, 153, 153)' : 'rgb(216, 214, 214)',
  },
  on: { alignItems: 'flex-end', backgroundColor: 'rgb(0, 144, 251)' },
  knob: { ...SIZE.knob, borderRadius: SIZE.knob.height / 2, backgroundColor: COLOR.PRIMARY_WHITE },
});
