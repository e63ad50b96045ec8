import type { ReactNode } from 'react';

import type { ButtonNames } from '../../emar/writers/recordItems';
import type { RecordAction } from '../types';

interface Props {
  /** An empty one isn't offered. */
  names: ButtonNames;
  onPress: (action: RecordAction) => void;
}

export function ActionBar(_props: Props): ReactNode {
  return null;
}
