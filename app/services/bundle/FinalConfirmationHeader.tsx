import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { TouchArea } from '../../components/TouchArea';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { ServiceDetailHeader } from '../detail/ServiceDetailHeader';

interface Props {
  isConfirmDisabled: boolean;
  onBackPress: () => void;
  onConfirmPress: () => void;
}

export function FinalConfirmationHeader({ isConfirmDisabled, onBackPress, onConfirmPress }: Props): ReactNode {
  return (
    <ServiceDetailHeader title="Final Confirmation" onBackPress={onBackPress}>
      <TouchArea height={24} isDisabled={isConfirmDisabled} onPress={onConfirmPress}>
        <Text style={styles.confirm}>Confirm</Text>
      </TouchArea>
    </ServiceDetailHeader>
  );
}

const styles = StyleSheet.create({
  confirm: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontWeight: 'bold', fontSize: 18, color: COLOR.PRIMARY_WHITE },
});
