import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { OverlayPopupHeader } from '../../components/dialogs/OverlayPopupHeader';
import { RNModal } from '../../components/dialogs/RNModal';
import { HeaderView } from '../../components/headers/HeaderView';
import { SpokenText } from '../../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';

const isTablet = isTabletOrIpad();

interface Props {
  title: string;
  /** Text above the fields that says what the time is for. */
  question: string;
  /** Read-only. Only the time can be changed. */
  date: string;
  /** Error message for the time. Empty if there is none. */
  message: string;
  canSave: boolean;
  onClose: () => void;
  onSave: () => void;
  /** Input field for the time. */
  children: ReactNode;
}

/** Asks for a time. Shown as a dialog on tablets and as a page on phones. */
export function TimeDialog({ title, question, date, message, canSave, onClose, onSave, children }: Props): ReactNode {
  return (
    <RNModal
      visible
      dialogWidth={isTablet ? 550 : '100%'}
      dialogHeight={isTablet ? 'auto' : '100%'}
      onRequestClose={onClose}
    >
      <View style={!isTablet && styles.fill}>
        {isTablet ? (
          <OverlayPopupHeader
            centerTitle={title}
            rightButtonTitle="Save"
            isActive={!canSave}
            closeAction={onClose}
            saveAction={onSave}
          />
        ) : (
          <HeaderView
            isAngleLeftIcon
            title={title}
            cunfirmTitle="Save"
            disabled={!canSave}
            onBackPress={onClose}
            confirmButtonPress={onSave}
          />
        )}
        <View style={styles.form}>
          <Text style={styles.text}>{question}</Text>
          <View style={styles.rows}>
            <View style={styles.row}>
              <Text style={styles.label}>Date:</Text>
              <View style={styles.field}>
                <Text style={[styles.text, styles.date]}>{date}</Text>
                <Image source={ICON.DATE_PICKER_ICON} style={styles.calendar} />
              </View>
            </View>
            <View style={styles.row}>
              <Text style={styles.label}>Time:</Text>
              {children}
            </View>
          </View>
          <SpokenText style={styles.message}>{message}</SpokenText>
        </View>
      </View>
    </RNModal>
  );
}

const { MEDIUM_16, LARGE_18 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  fill: { flex: 1 },
  form: { padding: 20, gap: 16 },
  rows: isTablet ? { flexDirection: 'row', flexWrap: 'wrap', gap: 24 } : { gap: 16 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  label: { minWidth: 52, fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: LARGE_18, color: COLOR.PRIMARY_GREY_3 },
  text: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: LARGE_18, color: COLOR.PRIMARY_GREY_3 },
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 52,
    paddingHorizontal: 10,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
  },
  date: { minWidth: 124 },
  calendar: { width: 22, height: 22 },
  message: {
    minHeight: 24,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: MEDIUM_16,
    textAlign: 'center',
    color: COLOR.RED_COLOR,
  },
});
