import { Component, type ReactNode } from 'react';
import { type EventSubscription, Keyboard, View } from 'react-native';

interface Props {
  /**
   * Height of the area below the spacer. The keyboard covers it first, so it is subtracted from the spacer's height.
   */
  below?: number;
}

interface State {
  height: number;
}

/** Adds space to the end of a list or form while the keyboard is open so the focused field stays visible. */
export class KeyboardSpacer extends Component<Props, State> {
  override state: State = { height: 0 };

  private subscriptions: EventSubscription[] = [];

  override componentDidMount(): void {
    this.subscriptions = [
      Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) => {
        const { below = 58 } = this.props;
        this.setState({ height: Math.max(0, endCoordinates.height - below) });
      }),
      Keyboard.addListener('keyboardDidHide', () => this.setState({ height: 0 })),
    ];
  }

  override componentWillUnmount(): void {
    for (const subscription of this.subscriptions) subscription.remove();
  }

  override render(): ReactNode {
    return <View style={this.state} />;
  }
}
