import { Component, type ReactNode } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { FullWindowOverlay } from 'react-native-screens';

import type { LayerProps } from './Layer';
import { LayerMark } from './layersInFront';

const takeTouch = (): boolean => true;

/** Stands before the content: a field in there that asks for the keyboard keeps it. */
class KeyboardAway extends Component {
  override componentDidMount(): void {
    Keyboard.dismiss();
  }

  override render(): ReactNode {
    return null;
  }
}

/**
 * A modal of iOS is forgotten without a word while another one shows or fades, so layers are views over the window. They
 * are stacked as they open, those of one moment from the inside out: what opens together with a layer stands beside it.
 */
export function Layer({ isVisible, children }: LayerProps): ReactNode {
  if (!isVisible) return null;
  return (
    <FullWindowOverlay>
      {/* The overlay lets through to the screen whatever this one view doesn't take. */}
      <View collapsable={false} style={StyleSheet.absoluteFill} onStartShouldSetResponder={takeTouch}>
        <LayerMark />
        <KeyboardAway />
        {children}
      </View>
    </FullWindowOverlay>
  );
}
