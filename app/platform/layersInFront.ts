import { Component, type ReactNode } from 'react';

let count = 0;

export const isLayerInFront = (): boolean => count > 0;

/** Stands in every layer as long as it shows. */
export class LayerMark extends Component {
  override componentDidMount(): void {
    count += 1;
  }

  override componentWillUnmount(): void {
    count -= 1;
  }

  override render(): ReactNode {
    return null;
  }
}
