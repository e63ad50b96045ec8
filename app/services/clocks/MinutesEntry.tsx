import { Component, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { isMinutesText, MinuteCounter, MOST_MINUTES } from '../form/MinuteCounter';

interface Props {
  label: string;
  /** NaN while the field is empty. */
  minutes: number;
  /** Minimum for the minus button. On blur, an empty field or a 0 is replaced by it. */
  least?: number;
  onChange: (minutes: number) => void;
  onFocus?: () => void;
}

/** Labeled minutes field with minus and plus buttons. */
export class MinutesEntry extends Component<Props> {
  private handleMinusPress = (): void => this.step(-1);
  private handlePlusPress = (): void => this.step(1);

  private step(by: number): void {
    const { minutes, onChange } = this.props;
    onChange(Number.isNaN(minutes) ? 0 : minutes + by);
  }

  private handleChangeText = (text: string): void => {
    if (isMinutesText(text)) this.props.onChange(Number.parseInt(text, 10));
  };

  private handleBlur = (): void => {
    const { minutes, least = 0, onChange } = this.props;
    if (!minutes) onChange(least);
  };

  override render(): ReactNode {
    const { label, minutes, least = 0, onFocus } = this.props;
    return (
      <View style={styles.row}>
        <Text style={styles.label}>{label}</Text>
        <MinuteCounter
          label={label.replace(/:$/, '')}
          text={Number.isNaN(minutes) ? '' : String(minutes)}
          isMinusDisabled={minutes <= least}
          isPlusDisabled={minutes >= MOST_MINUTES}
          onMinusPress={this.handleMinusPress}
          onPlusPress={this.handlePlusPress}
          onChangeText={this.handleChangeText}
          onBlur={this.handleBlur}
          {...(onFocus && { onFocus })}
        />
      </View>
    );
  }
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', rowGap: 12, paddingVertical: 8 },
  label: {
    // On tablets, as wide as the labels in `InfoRow.tsx`, so that the field lines up with the values above it.
    minWidth: isTabletOrIpad() ? '25%' : 0,
    paddingRight: 12,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: 17,
    color: COLOR.PRIMARY_GREY_3,
  },
});
