import { type ReactNode, useState } from 'react';

import { TimeField } from '../../components/TimeField';
import { isOn } from '../../emar/types';
import { formatWall } from '../../shell/wallClock';
import { SELECT_MED_TIME } from '../../shell/texts/medPassTexts';
import type { PassView } from '../types';
import {
  atTime,
  canBeSaved,
  chosenTime,
  earlierTime,
  isAfterNow,
  laterTime,
  mayBeEarlier,
  mayBeLater,
  startTimeChoice,
  timeMessage,
  typeTime,
} from './administrationTime';
import { TimeDialog } from './TimeDialog';

interface Props {
  view: PassView;
  onClose: () => void;
  /** `time` is formatted as "MM/DD/YYYY HH:mm". */
  onSave: (time: string) => void;
}

/** Asks for the administration time. Remounted each time it opens, so that it starts from the time shown then. */
export function SelectMedTimeModal({ view, onClose, onSave }: Props): ReactNode {
  const { communityDT, isTimeChanged, changedDateTime, selectedProvider, communityData } = view;
  const settings = communityData.selectedCommunitySetting;
  const [choice, setChoice] = useState(() =>
    startTimeChoice(
      isTimeChanged ? changedDateTime : communityDT,
      communityDT,
      selectedProvider,
      settings,
      isOn(settings.Time_Use_Military_Format),
    ),
  );
  const current = atTime(choice, communityDT);
  return (
    <TimeDialog
      title="Select Time"
      question={SELECT_MED_TIME.MSG}
      date={formatWall(current.time, 'MM/DD/YYYY')}
      message={timeMessage(current)}
      canSave={canBeSaved(current)}
      onClose={onClose}
      onSave={() => onSave(chosenTime(current))}
    >
      <TimeField
        text={current.text}
        isMilitary={current.isMilitary}
        isFaulty={current.isAccepted && isAfterNow(current)}
        onType={(text) => setChoice(typeTime(current, text))}
        onLater={mayBeLater(current) ? () => setChoice(laterTime(current)) : undefined}
        onEarlier={mayBeEarlier(current) ? () => setChoice(earlierTime(current)) : undefined}
      />
    </TimeDialog>
  );
}
