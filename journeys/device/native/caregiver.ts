/** Commands that act like a caregiver: they read the screen, tap and type. */
import { aside, commands, setTimer, stopTimers } from './outside';
import { emitDeviceEvent } from './reactNative';
import { enter, frame, hasCursor, heightOf, isLayer, outwards, send, type ViewNode, views } from './renderer';

const KEYBOARD = 300;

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

/** Yields the views in drawing order. A layer is visible even if a view around it is hidden. */
function* drawn(from: readonly ViewNode[], withHidden = false, isHidden = false): Generator<ViewNode> {
  for (const view of from) {
    const hides = !withHidden && !isLayer(view) && (isHidden || !isVisible(view));
    if (!hides) yield view;
    yield* drawn(view.children, withHidden, hides);
  }
}

const frontLayer = (): ViewNode | undefined =>
  [...drawn(views())].filter(isLayer).sort((left, right) => heightOf(right) - heightOf(left))[0];
/** Returns the views that can be touched. If a layer is open, these are only the views of the topmost one. */
const inReach = (): readonly ViewNode[] => frontLayer()?.children ?? views();

/**
 * Finds the topmost view with this text, which is the one drawn last. Falls back to hidden views: the drawer is opened
 * by worklets, which never run here, so its content always counts as hidden.
 */
function find(text: string, isWanted: (view: ViewNode) => boolean): ViewNode | undefined {
  const isIt = (view: ViewNode): boolean =>
    isWanted(view) && (labelOf(view) === text || (view.name === 'RCTText' && textOf(view).trim() === text));
  return [...drawn(inReach())].findLast(isIt) ?? [...drawn(inReach(), true)].findLast(isIt);
}

/**
 * Position of the last tap. Views have no layout here, so each tap gets a new position, unless it must be in the same
 * place as the last one.
 */
let pageX = 0;

function touch(view: ViewNode, event: string, isDown: boolean): void {
  const point = { pageX, pageY: 5, locationX: 5, locationY: 5, identifier: 0, target: view.tag };
  const timed = { ...point, timestamp: Date.now() };
  send(view, event, { ...timed, changedTouches: [timed], touches: isDown ? [timed] : [] });
}

/** Returns a view's text as a screen reader reads it: a label replaces the text. */
function lineOf(view: ViewNode): string | undefined {
  const label = labelOf(view);
  if (view.name === 'RCTText') return label ?? textOf(view);
  if (isField(view)) {
    const text = (view.props.text as string | undefined) ?? '';
    return `[${label ?? ''}: ${text}${hasCursor(view) ? '|' : ''}]`;
  }
  return label ? `<${label}>` : undefined;
}

function tap(text: string, isSamePlace: boolean): boolean {
  const view = aside(() => find(text, (found) => !isField(found) && takesTouches(found)));
  if (!view) return false;
  if (!isSamePlace) pageX = 100 * view.tag;
  touch(view, 'topTouchStart', true);
  setTimer(() => touch(view, 'topTouchEnd', false), 30);
  return true;
}

Object.assign(commands, {
  screen: () => aside(() => [...drawn(views())].flatMap((view) => lineOf(view) ?? [])),
  /** Returns whether the target was found, like most commands below. */
  tap,
  /** Opens the keyboard, which takes part of the app's height, and immediately taps a button that it has moved. */
  tapRaised: (text: string) => {
    const isInList = (view: ViewNode): boolean => [...outwards(view)].some(({ name }) => name === 'RCTScrollView');
    const measured = aside(() => [...drawn(views())].filter((view) => view.props.onLayout && !isInList(view)));
    for (const view of measured) send(view, 'topLayout', { layout: { ...frame, height: frame.height - KEYBOARD } });
    return tap(text, false);
  },
  /** Taps a text field, then a button that the keyboard has moved to the same place. */
  tapTwice: (label: string, text: string) => {
    const field = aside(() => find(label, isField));
    if (!field) return false;
    touch(field, 'topTouchStart', true);
    touch(field, 'topTouchEnd', false);
    enter(field);
    return tap(text, true);
  },
  type: (label: string, text: string) => {
    const view = aside(() => find(label, isField));
    if (!view) return false;
    enter(view);
    send(view, 'topChange', { text, eventCount: Date.now() });
    return true;
  },
  /** Presses "Next" on the keyboard, in the focused field. */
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
  /** Simulates a barcode in front of the camera. */
  scan: (data: string) => {
    const camera = [...drawn(views())].find(({ name }) => name.includes('ExpoCamera'));
    if (camera) send(camera, 'topBarcodeScanned', { type: 'code128', data });
    return camera !== undefined;
  },
  /** Presses the back button, which only the topmost layer receives. A loader ignores it. */
  back: () => {
    const layer = frontLayer();
    if (layer) send(layer, 'topRequestClose');
    else emitDeviceEvent('hardwareBackPress');
  },
  /** Turns the screen of an Android tablet off. */
  turnOff: () => {
    stopTimers();
    emitDeviceEvent('appStateDidChange', { app_state: 'background' });
  },
});
