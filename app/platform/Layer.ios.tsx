import { Component, type ReactNode } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { FullWindowOverlay } from 'react-native-screens';

import type { LayerProps } from './Layer';
import { LayerMark } from './layersInFront';

const takeTouch = (): boolean => true;

/** Hides the keyboard. Rendered before the layer's content, so that a field in there can still open the keyboard. */
class KeyboardAway extends Component {
  override componentDidMount(): void {
    Keyboard.dismiss();
  }

  override render(): ReactNode {
    return null;
  }
}

/**
 * Draws layers as views over the window, since iOS silently drops a modal that opens while another one shows or fades.
 * The latest layer is on top. If two open at the same moment, a child would lie below its parent, so render them as
 * siblings.
 */
export function Layer({ isVisible, children }: LayerProps): ReactNode {
  if (!isVisible) return null;
  return (
    <FullWindowOverlay>
      {/* Takes the touches that miss the layer's content. The overlay would let them through to the screen. */}
      <View collapsable={false} style={StyleSheet.absoluteFill} onStartShouldSetResponder={takeTouch}>
        <LayerMark />
        <KeyboardAway />
        {children}
      </View>
    </FullWindowOverlay>
  );
}
