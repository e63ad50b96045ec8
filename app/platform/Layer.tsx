import type { ReactNode } from 'react';
import { Modal } from 'react-native';

import { LayerMark } from './layersInFront';

export interface LayerProps {
  isVisible: boolean;
  /** Where the system can, it comes and goes softly. */
  isFading?: boolean;
  /** Of the browser's dialog. */
  'aria-label'?: string | undefined;
  'aria-labelledby'?: string;
  /** The back button, which is the layer's alone while it lies in front. */
  onRequestClose?: (() => void) | undefined;
  children: ReactNode;
}

/** What lies above the screen: dialogs, menus, loaders. */
export function Layer({ isVisible, isFading = false, children, ...others }: LayerProps): ReactNode {
  return (
    <Modal transparent visible={isVisible} animationType={isFading ? 'fade' : 'none'} {...others}>
      {isVisible && <LayerMark />}
      {children}
    </Modal>
  );
}
