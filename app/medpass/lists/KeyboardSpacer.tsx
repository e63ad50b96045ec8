import { Component, type ReactNode } from 'react';
import { type EventSubscription, Keyboard, View } from 'react-native';

/** Stands below the spacer anyway. */
const BELOW = 58;

interface State {
  height: number;
}

/** Keeps the end of a list above the on-screen keyboard. */
export class KeyboardSpacer extends Component<object, State> {
  override state: State = { height: 0 };

  private subscriptions: EventSubscription[] = [];

  override componentDidMount(): void {
    this.subscriptions = [
      Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) =>
        this.setState({ height: Math.max(0, endCoordinates.height - BELOW) }),
      ),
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
