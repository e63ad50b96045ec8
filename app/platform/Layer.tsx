import type { ReactNode } from 'react';
import { Modal } from 'react-native';

import { LayerMark } from './layersInFront';

export interface LayerProps {
  isVisible: boolean;
  /** Whether the layer fades in and out. Ignored on iOS. */
  isFading?: boolean;
  /** Accessible name of the dialog in the browser. */
  'aria-label'?: string | undefined;
  'aria-labelledby'?: string;
  /** Called when the back button is pressed while this layer is in front. */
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
