import { type ReactNode, useState } from 'react';

import { TimeField } from '../../components/TimeField';
import { type CommunitySettings, isOn } from '../../emar/types';
import { PRE_POUR } from '../../shell/texts/medPassTexts';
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
import { TimeDialog } from './TimeDialog';

interface FormProps {
  /** The community's time when the dialog was opened, formatted as "MM/DD/YYYY hh:mm:ss A". */
  communityDT: string;
  prePourPreHours: number;
  selectedCommunitySetting: CommunitySettings;
  /** Closes the dialog without a choice. */
  showTimeModalHandler: (isClosed: true) => void;
  savePrePourTime: (choice: PrePourChoice) => Promise<void>;
}

/** Remounted each time the dialog opens, so that it starts from the current time. */
function PrePourTimeForm(props: FormProps): ReactNode {
  const { communityDT, prePourPreHours, selectedCommunitySetting, showTimeModalHandler, savePrePourTime } = props;
  const [choice, setChoice] = useState(() =>
    startPourTime(communityDT, prePourPreHours, isOn(selectedCommunitySetting.Time_Use_Military_Format)),
  );
  return (
    <TimeDialog
      title="Pre-Pour"
      question={PRE_POUR.PRE_POUR_MESSAGE}
      date={prePourChoice(choice).pouringDate}
      message={pourTimeMessage(choice)}
      canSave={canBeSaved(choice)}
      onClose={() => showTimeModalHandler(true)}
      onSave={() => void savePrePourTime(prePourChoice(choice))}
    >
      <TimeField
        text={choice.text}
        isMilitary={choice.isMilitary}
        isFaulty={choice.isWellFormed && !isInRange(choice)}
        onType={(text) => setChoice(typePourTime(choice, text))}
        onLater={mayBeLater(choice) ? () => setChoice(laterPourTime(choice)) : undefined}
        onEarlier={mayBeEarlier(choice) ? () => setChoice(earlierPourTime(choice)) : undefined}
      />
    </TimeDialog>
  );
}

/** Asks what time medications should be poured for. */
export function PrePourTimeDialog({ visible, ...form }: FormProps & { visible: boolean }): ReactNode {
  return visible && <PrePourTimeForm {...form} />;
}
