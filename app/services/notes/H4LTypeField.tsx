import { Component, type ReactNode } from 'react';
import { Image, Pressable, StyleSheet, Text, View } from 'react-native';

import { RequiredLabel } from '../../components/RequiredLabel';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import { HEEDWELL_SERVICE_TEXT } from '../../shell/texts/servicesTexts';
import { boxStyle } from '../form/FieldRow';
import { H4LTypeModal } from './H4LTypeModal';
import { H4LTypeRadioGrid } from './H4LTypeRadioGrid';

const isTablet = isTabletOrIpad();
const { DROP_DOWN_OPTION, TEXT_HEEDWELL_TYPE, TEXT_H4L_TYPE } = HEEDWELL_SERVICE_TEXT;

interface Props {
  /** Name of the selected category, or an empty string. */
  h4lType: string;
  onChange: (h4lType: string) => void;
}

interface State {
  isOpen: boolean;
}

/** Lets the caregiver select the category of an observation. Tablets show all categories, phones open a list. */
export class H4LTypeField extends Component<Props, State> {
  override state: State = { isOpen: false };

  private handleOpen = (): void => this.setState({ isOpen: true });

  private handleClose = (): void => this.setState({ isOpen: false });

  private handleSelect = (position: number): void => {
    this.handleClose();
    this.props.onChange(DROP_DOWN_OPTION[position] ?? '');
  };

  private renderBox(): ReactNode {
    const { h4lType } = this.props;
    const shown = h4lType || 'Select';
    return (
      <>
        <Pressable
          role="button"
          aria-label={TEXT_H4L_TYPE + shown}
          style={[boxStyle(h4lType === ''), styles.box]}
          onPress={this.handleOpen}
        >
          <Text style={styles.value}>{shown}</Text>
          <Image source={ICON.SEARCH_ICON} style={styles.search} />
        </Pressable>
        {this.state.isOpen && (
          <H4LTypeModal onSelectDropdownOption={this.handleSelect} onRequestClose={this.handleClose} />
        )}
      </>
    );
  }

  override render(): ReactNode {
    const { h4lType } = this.props;
    const position = DROP_DOWN_OPTION.findIndex((label) => label === h4lType);
    return (
      <View style={styles.area}>
        <RequiredLabel text={isTablet ? TEXT_HEEDWELL_TYPE : TEXT_H4L_TYPE} isMissing={h4lType === ''} />
        {isTablet ? (
          <H4LTypeRadioGrid isSelected={position} onSelectDropdownOption={this.handleSelect} />
        ) : (
          this.renderBox()
        )}
      </View>
    );
  }
}

const styles = StyleSheet.create({
  area: { gap: 4, paddingVertical: 8 },
  box: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  value: { flexShrink: 1, fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 17, color: COLOR.PRIMARY_GREY_3 },
  search: { width: 20, height: 20 },
});
