import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { BottomComponentSingleButton } from '../../components/dialogs/BottomComponentSingleButton';
import { CenterComponent } from '../../components/dialogs/CenterComponent';
import { PopupDialog } from '../../components/dialogs/PopupDialog';
import { popupWidth } from '../../components/dialogs/popupWidth';
import { TopComponent } from '../../components/dialogs/TopComponent';

interface Props {
  title: string;
  text: string;
  onClose: () => void;
}

/** Dialog for an alert, or for text that is too long for its column. */
export function TextDialog({ title, text, onClose }: Props): ReactNode {
  return (
    <PopupDialog isVisible width={popupWidth(480)} onRequestClose={onClose}>
      <TopComponent title={title} />
      <View style={styles.text}>
        <CenterComponent message={text} />
      </View>
      <BottomComponentSingleButton title="Ok" action={onClose} />
    </PopupDialog>
  );
}

const styles = StyleSheet.create({ text: { maxHeight: 200 } });
