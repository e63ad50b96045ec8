import { Component, type ReactNode } from 'react';

import type { HeedwellRoute } from '../types';

interface Props extends HeedwellRoute {
  /** Closes it. */
  showModalHandler: () => void;
}

export class HeedwellNoteModal extends Component<Props> {
  override render(): ReactNode {
    return null;
  }
}
