import type { ReactNode } from 'react';
import { KeyboardAvoidingView, StyleSheet } from 'react-native';

import { DialogHeader } from '../../components/dialogs/DialogHeader';
import { ModalLayer } from '../../components/dialogs/ModalLayer';
import { IconButton } from '../../components/IconButton';
import { AppIcons } from '../../components/icons/appIcons';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';

interface Props {
  isVisible: boolean;
  title: string;
  onRequestClose: () => void;
  children?: ReactNode;
}

/** Dialog for a form, with a title and a close button. */
export function FormDialog({ isVisible, title, onRequestClose, children }: Props): ReactNode {
  return (
    <ModalLayer isVisible={isVisible} style={styles.backdrop} onRequestClose={onRequestClose}>
      <KeyboardAvoidingView behavior={isIOS ? 'padding' : 'height'} style={styles.box}>
        <DialogHeader
          title={title}
          titleLines={1}
          sideWidth={44}
          right={
            <IconButton label="Close" iconName={AppIcons.cancelButtonXMLData} size={20} onPress={onRequestClose} />
          }
          style={styles.header}
          titleStyle={styles.title}
        />
        {children}
      </KeyboardAvoidingView>
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  backdrop: { backgroundColor: 'rgba(0, 0, 0, 0.3)' },
  box: { width: '90%', height: isIOS ? '93%' : '90%', backgroundColor: COLOR.PRIMARY_WHITE },
  header: { height: 56, backgroundColor: COLOR.BACKGROUND_COLOR },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: 18, color: COLOR.PRIMARY_WHITE },
});
