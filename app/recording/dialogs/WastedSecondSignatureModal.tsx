import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { HelpToolTip } from '../../components/dialogs/HelpToolTip';
import { OverlayPopupHeader } from '../../components/dialogs/OverlayPopupHeader';
import { RNModal } from '../../components/dialogs/RNModal';
import { MedCheckBox } from '../../components/medication/MedCheckBox';
import { getMedName } from '../../emar/writers/recordItems';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { NARCOTIC_VALIDATION_MSG } from '../../shell/texts/narcoticTexts';
import type { RecordFlow } from '../recordFlow';
import { doseName } from '../rules/recordView';
import { FieldFrame, fieldStyles } from '../section/FieldFrame';
import { SecondSignatureForm } from '../section/SecondSignatureForm';
import type { FormRules, RecordDialog, WastedDose } from '../types';

const isTablet = isTabletOrIpad();
const { WASTE_LABEL, WASTE_TOOLTIP_MESSAGE } = NARCOTIC_VALIDATION_MSG;

interface Props {
  dialog: Extract<RecordDialog, { kind: 'wasteSignature' }>;
  flow: RecordFlow;
  rules: FormRules;
}

function Prescriptions({ wasted, name }: { wasted: WastedDose; name: string }): ReactNode {
  return (
    <View style={styles.dose}>
      {name !== '' && <Text style={styles.name}>{name}</Text>}
      {wasted.prescriptions.map((prescription) => (
        <FieldFrame key={prescription} title="Prescription Number" isWide>
          <Text style={[fieldStyles.box, fieldStyles.locked, styles.number]}>{prescription}</Text>
        </FieldFrame>
      ))}
    </View>
  );
}

/** Asks a second employee to witness that refused doses are wasted. */
export function WastedSecondSignatureModal({ dialog, flow, rules }: Props): ReactNode {
  const { doses, witness } = dialog;
  const [first] = doses;
  const isSingle = doses.length === 1 && first !== undefined;
  const rows = doses.map(({ dose }) => dose);
  return (
    <RNModal
      visible
      dialogWidth={isTablet ? '65%' : '100%'}
      dialogHeight={isTablet ? 500 : '100%'}
      onRequestClose={flow.closeDialog}
    >
      <OverlayPopupHeader
        centerTitle={isSingle ? getMedName(first.dose) : WASTE_LABEL}
        headerBackgroundColor={COLOR.PRIMARY_BLUE}
        rightButtonTitle="Save"
        isActive={witness.state !== 'valid'}
        closeAction={flow.closeDialog}
        saveAction={() => void flow.saveWaste()}
      />
      <ScrollView style={styles.body} contentContainerStyle={styles.content} keyboardShouldPersistTaps="handled">
        <View style={styles.label}>
          <MedCheckBox label={WASTE_LABEL} height={20} width={20} checked isDisable onPress={flow.wasteNow} />
          <Text style={styles.name}>{WASTE_LABEL}</Text>
          <HelpToolTip label={WASTE_LABEL} message={WASTE_TOOLTIP_MESSAGE} toolTipHt={90} />
        </View>
        {doses.map((wasted) => (
          <Prescriptions
            key={wasted.dose.Unique_Id}
            wasted={wasted}
            name={isSingle ? '' : doseName(wasted.dose, rows, rules.settings)}
          />
        ))}
        <SecondSignatureForm signature={witness} rules={rules} onChange={flow.signWaste} />
      </ScrollView>
    </RNModal>
  );
}

const styles = StyleSheet.create({
  body: { flexShrink: 1 },
  content: { gap: 14, padding: 16 },
  label: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  dose: { gap: 8 },
  name: {
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  number: { paddingVertical: 12 },
});
