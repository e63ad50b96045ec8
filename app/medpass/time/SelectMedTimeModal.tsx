import { type ReactNode, useState } from 'react';

import { TimeField } from '../../components/TimeField';
import { isOn } from '../../emar/types';
import { formatWall } from '../../emar/wallClock';
import { SELECT_MED_TIME } from '../../shell/texts/medPassTexts';
import type { PassView } from '../types';
import {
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
  /** "MM/DD/YYYY HH:mm". */
  onSave: (time: string) => void;
}

/** Made anew at each opening, so that it goes by the time of that moment. */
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
  return (
    <TimeDialog
      title="Select Time"
      question={SELECT_MED_TIME.MSG}
      date={formatWall(choice.time, 'MM/DD/YYYY')}
      message={timeMessage(choice)}
      canSave={canBeSaved(choice)}
      onClose={onClose}
      onSave={() => onSave(chosenTime(choice))}
    >
      <TimeField
        text={choice.text}
        isMilitary={choice.isMilitary}
        isFaulty={choice.isAccepted && isAfterNow(choice)}
        onType={(text) => setChoice(typeTime(choice, text))}
        onLater={mayBeLater(choice) ? () => setChoice(laterTime(choice)) : undefined}
        onEarlier={mayBeEarlier(choice) ? () => setChoice(earlierTime(choice)) : undefined}
      />
    </TimeDialog>
  );
}
