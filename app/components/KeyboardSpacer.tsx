import { Component, type ReactNode } from 'react';
import { type EventSubscription, Keyboard, View } from 'react-native';

interface Props {
  /** The height of what is below the spacer: the keyboard covers that first. */
  below?: number;
}

interface State {
  height: number;
}

/** Keeps the end of a list or form, and with it the focused field, above the on-screen keyboard. */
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
