import type { ReactNode } from 'react';
import { type DimensionValue, ScrollView, StyleSheet } from 'react-native';

import { BottomComponentTwoButtons } from './BottomComponentTwoButtons';
import { SpokenText } from '../../platform/SpokenText';
import { CenterComponentContainer } from './CenterComponentContainer';
import { PopupDialog } from './PopupDialog';
import { popupWidth } from './popupWidth';
import { sharedStyles } from '../sharedStyles';
import { TopComponent } from './TopComponent';

interface Props {
  isVisible: boolean;
  message: string;
  /** Error message of the previous attempt, shown when the question is asked again. */
  failure?: string;
  width?: DimensionValue;
  onNo: () => void;
  onYes: () => void;
  /** Called by the back button. Defaults to `onNo`, so set it only if "No" does more than close the dialog. */
  onClose?: () => void;
}

/** Yes/no question. The back button dismisses it without changing anything, as "No" usually does. */
export function ConfirmDialog({
  isVisible,
  message,
  failure = '',
  width,
  onNo,
  onYes,
  onClose = onNo,
}: Props): ReactNode {
  return (
    <PopupDialog isVisible={isVisible} width={popupWidth(width)} onRequestClose={onClose}>
      <TopComponent title="Confirm" />
      <CenterComponentContainer>
        <ScrollView style={styles.message}>
          {failure !== '' && (
            <SpokenText style={[sharedStyles.closeMedicationMessageText, styles.failure]}>{failure}</SpokenText>
          )}
          <SpokenText style={sharedStyles.closeMedicationMessageText}>{message}</SpokenText>
        </ScrollView>
      </CenterComponentContainer>
      <BottomComponentTwoButtons title1="No" action1={onNo} title2="Yes" action2={onYes} />
    </PopupDialog>
  );
}

// Long messages scroll so both buttons stay visible even with large text.
const styles = StyleSheet.create({ message: { flexGrow: 0 }, failure: { marginBottom: 24 } });
