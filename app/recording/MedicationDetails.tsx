import { Component, type ReactNode } from 'react';

import type { RecordForm, RecordFormProps } from './types';

export class MedicationDetails extends Component<RecordFormProps> implements RecordForm {
  showPrnMedResultModal = (): void => undefined;
  pouredHandler = (): Promise<boolean> => Promise.resolve(false);
  closeAllPopup = (): void => undefined;

  override render(): ReactNode {
    return null;
  }
}
