import { type ReactNode, useState } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { HeaderView } from '../components/headers/HeaderView';
import { OverlayPopupHeader } from '../components/dialogs/OverlayPopupHeader';
import { RNModal } from '../components/dialogs/RNModal';
import { TimeField } from '../components/TimeField';
import { type CommunitySettings, isOn } from '../emar/types';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isTabletOrIpad } from '../shell/deviceUtils';
import { ICON } from '../shell/icons';
import { PRE_POUR } from '../shell/texts/medPassTexts';
import {
  canBeSaved,
  earlierPourTime,
  isInRange,
  laterPourTime,
  mayBeEarlier,
  mayBeLater,
  pourTimeMessage,
  prePourChoice,
  type PrePourChoice,
  startPourTime,
  typePourTime,
} from './prePourTime';

const isTablet = isTabletOrIpad();
const TITLE = 'Pre-Pour';

interface FormProps {
  /** The community's time when the dialog was opened: "MM/DD/YYYY hh:mm:ss A". */
  communityDT: string;
  prePourPreHours: number;
  selectedCommunitySetting: CommunitySettings;
  /** Leaves without a choice. */
  showTimeModalHandler: (isClosed: true) => void;
  savePrePourTime: (choice: PrePourChoice) => Promise<void>;
}

/** Made anew at each opening, so that it starts from the time of that moment. */
function PrePourTimeForm(props: FormProps): ReactNode {
  const { communityDT, prePourPreHours, selectedCommunitySetting, showTimeModalHandler, savePrePourTime } = props;
  const [choice, setChoice] = useState(() =>
    startPourTime(communityDT, prePourPreHours, isOn(selectedCommunitySetting.Time_Use_Military_Format)),
  );
  const { pouringDate } = prePourChoice(choice);
  const message = pourTimeMessage(choice);
  const close = (): void => showTimeModalHandler(true);
  const save = (): void => void savePrePourTime(prePourChoice(choice));
  return (
    <View style={!isTablet && styles.fill}>
      {isTablet ? (
        <OverlayPopupHeader
          centerTitle={TITLE}
          rightButtonTitle="Save"
          isActive={!canBeSaved(choice)}
          closeAction={close}
          saveAction={save}
        />
      ) : (
        <HeaderView
          isAngleLeftIcon
          title={TITLE}
          cunfirmTitle="Save"
          disabled={!canBeSaved(choice)}
          onBackPress={close}
          confirmButtonPress={save}
        />
      )}
      <View style={styles.form}>
        <Text style={styles.text}>{PRE_POUR.PRE_POUR_MESSAGE}</Text>
        <View style={styles.rows}>
          <View style={styles.row}>
            <Text style={styles.label}>Date:</Text>
            <View style={styles.field}>
              <Text style={[styles.text, styles.date]}>{pouringDate}</Text>
              <Image source={ICON.DATE_PICKER_ICON} style={styles.calendar} />
            </View>
          </View>
          <View style={styles.row}>
            <Text style={styles.label}>Time:</Text>
            <TimeField
              text={choice.text}
              isMilitary={choice.isMilitary}
              isFaulty={choice.isWellFormed && !isInRange(choice)}
              onType={(text) => setChoice(typePourTime(choice, text))}
              onLater={mayBeLater(choice) ? () => setChoice(laterPourTime(choice)) : undefined}
              onEarlier={mayBeEarlier(choice) ? () => setChoice(earlierPourTime(choice)) : undefined}
            />
          </View>
        </View>
        <Text role="alert" style={styles.message}>
          {message}
        </Text>
      </View>
    </View>
  );
}

/** Asks for the time for which medications are poured ahead. */
export function PrePourTimeDialog({ visible, ...form }: FormProps & { visible: boolean }): ReactNode {
  return (
    <RNModal
      visible={visible}
      dialogWidth={isTablet ? 550 : '100%'}
      dialogHeight={isTablet ? 'auto' : '100%'}
      onRequestClose={() => form.showTimeModalHandler(true)}
    >
      {visible && <PrePourTimeForm {...form} />}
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
  date: { minWidth: 110 },
  calendar: { width: 22, height: 22 },
  message: {
    minHeight: 24,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: MEDIUM_16,
    textAlign: 'center',
    color: COLOR.RED_COLOR,
  },
});
