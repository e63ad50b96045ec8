/** The fingers and eyes of a caregiver. */
import { aside, commands, setTimer } from './outside';
import { emitDeviceEvent } from './reactNative';
import { enter, hasCursor, heightOf, isLayer, outwards, send, type ViewNode, views } from './renderer';

const textOf = ({ name, props, children }: ViewNode): string =>
  name === 'RCTRawText' ? String(props.text) : children.map(textOf).join('');
const labelOf = ({ props }: ViewNode) => props.accessibilityLabel as string | undefined;
const isField = ({ name }: ViewNode): boolean => name.includes('TextInput');
const takesTouches = (view: ViewNode): boolean =>
  [...outwards(view)].every(({ props }) => {
    const state = props.accessibilityState as { disabled?: boolean } | undefined;
    return state?.disabled !== true && props.pointerEvents !== 'none';
  });
const isVisible = ({ props }: ViewNode): boolean =>
  props.display !== 'none' &&
  props.importantForAccessibility !== 'no-hide-descendants' &&
  props.accessibilityElementsHidden !== true;

/** The views in the order in which they are drawn. Nothing around a layer hides it. */
function* drawn(from: readonly ViewNode[], withHidden = false, isHidden = false): Generator<ViewNode> {
  for (const view of from) {
    const hides = !withHidden && !isLayer(view) && (isHidden || !isVisible(view));
    if (!hides) yield view;
    yield* drawn(view.children, withHidden, hides);
  }
}

const frontLayer = (): ViewNode | undefined =>
  [...drawn(views())].filter(isLayer).sort((left, right) => heightOf(right) - heightOf(left))[0];
/** Nothing behind a layer can be touched. */
const inReach = (): readonly ViewNode[] => frontLayer()?.children ?? views();

/**
 * The last one drawn lies on top. The drawer slides in by worklets, which never run here: what lies in it counts as
 * hidden, and can be tapped all the same.
 */
function find(text: string, isWanted: (view: ViewNode) => boolean): ViewNode | undefined {
  const isIt = (view: ViewNode): boolean =>
    isWanted(view) && (labelOf(view) === text || (view.name === 'RCTText' && textOf(view).trim() === text));
  return [...drawn(inReach())].findLast(isIt) ?? [...drawn(inReach(), true)].findLast(isIt);
}

/** Nothing is laid out: each view has a place of its own, unless it is touched where the last one was. */
let pageX = 0;

function touch(view: ViewNode, event: string, isDown: boolean): void {
  const point = { pageX, pageY: 5, locationX: 5, locationY: 5, identifier: 0, target: view.tag };
  const timed = { ...point, timestamp: Date.now() };
  send(view, event, { ...timed, changedTouches: [timed], touches: isDown ? [timed] : [] });
}

/** As a screen reader gets it: a name takes the place of a text. */
function lineOf(view: ViewNode): string | undefined {
  const label = labelOf(view);
  if (view.name === 'RCTText') return label ?? textOf(view);
  if (isField(view)) {
    const text = (view.props.text as string | undefined) ?? '';
    return `[${label ?? ''}: ${text}${hasCursor(view) ? '|' : ''}]`;
  }
  return label ? `<${label}>` : undefined;
}

Object.assign(commands, {
  screen: () => aside(() => [...drawn(views())].flatMap((view) => lineOf(view) ?? [])),
  /** Each answers whether there was such a thing. */
  tap: (text: string, isSamePlace: boolean) => {
    const view = aside(() => find(text, (found) => !isField(found) && takesTouches(found)));
    if (!view) return false;
    if (!isSamePlace) pageX = 100 * view.tag;
    touch(view, 'topTouchStart', true);
    setTimer(() => touch(view, 'topTouchEnd', false), 30);
    return true;
  },
  type: (label: string, text: string) => {
    const view = aside(() => find(label, isField));
    if (!view) return false;
    enter(view);
    send(view, 'topChange', { text, eventCount: Date.now() });
    return true;
  },
  /** The key of the keyboard that leads on, where the cursor stands. */
  next: () => {
    const view = aside(() => [...drawn(inReach())].find(hasCursor));
    if (view) send(view, 'topSubmitEditing', { text: view.props.text });
    return view !== undefined;
  },
  choose: (label: string, item: string) => {
    const wheel = find(label, ({ name }) => name.includes('Picker'));
    const position = ((wheel?.props.items ?? []) as { label: string }[]).findIndex((entry) => entry.label === item);
    if (wheel && position >= 0) send(wheel, 'topSelect', { position });
    return position >= 0;
  },
  /** Holds a barcode before the camera. */
  scan: (data: string) => {
    const camera = [...drawn(views())].find(({ name }) => name.includes('ExpoCamera'));
    if (camera) send(camera, 'topBarcodeScanned', { type: 'code128', data });
    return camera !== undefined;
  },
  /** The layer in front keeps the press. One that can't be closed shows that the app is busy: nobody presses then. */
  back: () => {
    const layer = frontLayer();
    if (layer?.props.onRequestClose) send(layer, 'topRequestClose');
    else if (!layer) emitDeviceEvent('hardwareBackPress');
    return !layer || layer.props.onRequestClose !== undefined;
  },
});
