import { Component, type ReactNode } from 'react';

import type { RecordFieldsProps } from '../types';

interface Props extends RecordFieldsProps {
  /** Opens or folds one of the two parts. */
  expandCollapse: (section: 'collapsibleRecordItem' | 'collapsibleNote', isFolded: boolean) => void;
}

export class RecordSection extends Component<Props> {
  override render(): ReactNode {
    return null;
  }
}
