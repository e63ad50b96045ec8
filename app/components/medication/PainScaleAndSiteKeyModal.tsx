import type { ReactNode } from 'react';

import { COLOR } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { OverlayPopupHeaderWithoutRightButton } from '../dialogs/OverlayPopupHeaderWithoutRightButton';
import { RNModal } from '../dialogs/RNModal';
import { keyNames, type PainOrSite } from './painOrSite';
import { PainScale } from './PainScale';
import { SiteKey } from './SiteKey';

const isTablet = isTabletOrIpad();

interface Props {
  visible: boolean;
  display: readonly PainOrSite[];
  /** The community's `EMAR_PainScale` setting. */
  painScale: number | string | null | undefined;
  /** Whether this opens on top of another dialog, and therefore needs a lighter backdrop. */
  isOverDialog?: boolean;
  onClose: () => void;
}

export function PainScaleAndSiteKeyModal({ visible, display, painScale, isOverDialog, onClose }: Props): ReactNode {
  return (
    <RNModal
      visible={visible}
      disableOpacity={isOverDialog}
      dialogWidth={isTablet ? '80%' : '100%'}
      dialogHeight={isTablet ? undefined : '100%'}
      isKeyboardAvoidingViewEnable={false}
      onRequestClose={onClose}
    >
      <OverlayPopupHeaderWithoutRightButton
        centerTitle={keyNames(display).join(' & ')}
        headerBackgroundColor={isTablet ? COLOR.MODAL_HEADER_COLOR : COLOR.PRIMARY_BLUE}
        closeAction={onClose}
      />
      {display.includes('Record_Pain_Scale') && <PainScale size={painScale} />}
      {display.includes('Record_Site') && <SiteKey />}
    </RNModal>
  );
}
