import type { ReactNode } from 'react';
import { FlatList } from 'react-native';

import { OverlayContainerPopup } from '../../components/dialogs/OverlayContainerPopup';
import { OverlayPopupHeaderWithoutRightButton } from '../../components/dialogs/OverlayPopupHeaderWithoutRightButton';
import { NoDataFound } from '../../components/NoDataFound';
import { NO_DATA_FOUND } from '../../shell/texts/medPassTexts';
import { SHIFT_SUMMARY } from '../pass/shiftSummary';
import type { PassView, ShiftSummaryType } from '../types';
import { ShiftSummaryHeader, ShiftSummaryListItem, SUMMARIES } from './ShiftSummaryRows';

interface Props {
  view: PassView;
  type: ShiftSummaryType;
  onClose: () => void;
}

/** Dialog with one list of the shift summary, on tablets. */
export function ShiftSummaryModal({ view, type, onClose }: Props): ReactNode {
  const { lists, selectedResident, communityData, isPortrait } = view;
  return (
    <OverlayContainerPopup
      isVisible
      width={isPortrait ? '90%' : '75%'}
      overlayStyle={{ maxHeight: '90%' }}
      onRequestClose={onClose}
    >
      <OverlayPopupHeaderWithoutRightButton
        centerTitle={`${selectedResident.Sort_Name ?? ''}: ${SUMMARIES[type].modalTitle}`}
        closeAction={onClose}
      />
      <FlatList
        data={lists[SHIFT_SUMMARY[type].list]}
        keyExtractor={(row, index) => `${row.UUID ?? row.Res_Med_ID ?? ''} ${index}`}
        stickyHeaderIndices={[0]}
        ListHeaderComponent={
          lists[SHIFT_SUMMARY[type].list].length > 0 ? <ShiftSummaryHeader type={type} /> : undefined
        }
        ListEmptyComponent={<NoDataFound message={NO_DATA_FOUND.NO_RECORD} />}
        renderItem={({ item }) => <ShiftSummaryListItem type={type} row={item} communityData={communityData} />}
      />
    </OverlayContainerPopup>
  );
}
