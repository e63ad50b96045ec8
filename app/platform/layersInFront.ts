import { Component, type ReactNode } from 'react';

/** What lies above the screen; it tells when it has gone. */
export interface LayerInFront {
  /** Counts up: a later one has come over it. */
  number: number;
  goneAt?: number;
}

const layers: LayerInFront[] = [];
let count = 0;

export const isLayerInFront = (): boolean => layers.length > 0;

export const frontLayer = (): LayerInFront | undefined => layers.at(-1);

/** Answers how to tell that it has gone. */
export function addLayer(): () => void {
  const layer: LayerInFront = { number: ++count };
  layers.push(layer);
  return () => {
    layers.splice(layers.indexOf(layer), 1);
    layer.goneAt = performance.now();
  };
}

/** Stands in every layer as long as it shows. */
export class LayerMark extends Component {
  private remove?: () => void;

  override componentDidMount(): void {
    this.remove = addLayer();
  }

  override componentWillUnmount(): void {
    this.remove?.();
  }

  override render(): ReactNode {
    return null;
  }
}
