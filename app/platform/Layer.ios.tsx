import { Component, type ReactNode } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { FullWindowOverlay } from 'react-native-screens';

import type { LayerProps } from './Layer';
import { LayerMark } from './layersInFront';

const takeTouch = (): boolean => true;

/** Dismisses the keyboard on mount. Rendered before the layer's content, so that an autofocused field can reopen it. */
class KeyboardAway extends Component {
  override componentDidMount(): void {
    Keyboard.dismiss();
  }

  override render(): ReactNode {
    return null;
  }
}

/**
 * Renders layers as window overlays instead of modals, because iOS silently drops a modal that opens while another one
 * is appearing or fading out. The latest layer is on top. If two open at the same moment, a nested one would end up
 * below its parent, so render them as siblings.
 */
export function Layer({ isVisible, children }: LayerProps): ReactNode {
  if (!isVisible) return null;
  return (
    <FullWindowOverlay>
      {/* Catches touches outside the layer's content. The overlay alone would pass them through to the screen. */}
      <View collapsable={false} style={StyleSheet.absoluteFill} onStartShouldSetResponder={takeTouch}>
        <LayerMark />
        <KeyboardAway />
        {children}
      </View>
    </FullWindowOverlay>
  );
}
