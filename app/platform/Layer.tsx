import type { ReactNode } from 'react';
import { Modal } from 'react-native';

import { LayerMark } from './layersInFront';

export interface LayerProps {
  isVisible: boolean;
  /** Whether the layer fades in and out, if the system supports it. */
  isFading?: boolean;
  /** The name of the dialog in the browser. */
  'aria-label'?: string | undefined;
  'aria-labelledby'?: string;
  /** Called for the back button, which only the front layer receives. */
  onRequestClose?: (() => void) | undefined;
  children: ReactNode;
}

/** A layer above the screen, for dialogs, menus and loaders. */
export function Layer({ isVisible, isFading = false, children, ...others }: LayerProps): ReactNode {
  return (
    <Modal transparent visible={isVisible} animationType={isFading ? 'fade' : 'none'} {...others}>
      {isVisible && <LayerMark />}
      {children}
    </Modal>
  );
}
