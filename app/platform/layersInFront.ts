import { Component, type ReactNode } from 'react';

/** A dialog, menu or loader above the screen. */
export interface LayerInFront {
  /** Increases with each new layer. Layers with higher numbers are on top. */
  number: number;
  goneAt?: number;
}

const layers: LayerInFront[] = [];
let count = 0;
let changedAt = -Infinity;

export const isLayerInFront = (): boolean => layers.length > 0;

export const frontLayer = (): LayerInFront | undefined => layers.at(-1);

/** Time since a layer last opened or closed, in ms. */
export const timeSinceChange = (): number => performance.now() - changedAt;

/** Registers a layer. Returns a callback that must be called when the layer has closed. */
export function addLayer(): () => void {
  const layer: LayerInFront = { number: ++count };
  layers.push(layer);
  changedAt = performance.now();
  return () => {
    layers.splice(layers.indexOf(layer), 1);
    layer.goneAt = changedAt = performance.now();
  };
}

/** Registers a layer for as long as it is shown. Every layer must render this component. */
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
