/** Receives the views from React Native's renderer. They stay plain nodes: nothing is laid out or drawn. */
import { aside, commands, engine, guard, type Members, named, nothing, setTimer, tell } from './outside';

/** This must be a class: worklets copy plain objects, but not instances of a class. */
export class ViewNode {
  constructor(
    readonly tag: number,
    readonly name: string,
    readonly props: Members,
    /** Identifies the node for the renderer. */
    readonly handle: unknown,
    readonly children: ViewNode[],
  ) {}

  copy(props: Members | null, children: ViewNode[]): ViewNode {
    return new ViewNode(this.tag, this.name, { ...this.props, ...props }, this.handle, children);
  }
}

interface Settings {
  system: 'android' | 'ios';
  width: number;
  height: number;
  zone: string;
  files: Record<string, { text: string; time: number }>;
}
export const settings = engine.__settings as Settings;

const { width, height } = settings;
export const insets = { top: 24, right: 0, bottom: 48, left: 0 };
const ROW_HEIGHT = 100;
export const frame = { x: 0, y: 0, width, height };

const roots = new Map<number, ViewNode[]>();
const parents = new Map<number, ViewNode>();
/** Index of each view in document order, keyed by tag. Updated after every change. */
const places = new Map<number, number>();
let lastPlace = 0;
let documentRoot = new ViewNode(0, 'document', {}, null, []);
let dispatch: (handle: unknown, event: string, payload: Members) => void = nothing;

export const views = (): ViewNode[] => [...roots.values()].flat();

/**
 * Event priorities. React renders the result of a touch immediately, and batches everything else until the engine has
 * time.
 */
const PRIORITY = { usual: 0, discrete: 1, continuous: 2, idle: 3 };
let priority = PRIORITY.usual;

export function send({ handle, tag }: ViewNode, event: string, payload: Members = {}): void {
  priority = PRIORITY.discrete;
  guard(() => dispatch(handle, event, { target: tag, ...payload }));
  priority = PRIORITY.usual;
}

/**
 * Returns a view's layout. Every view is as large as the screen, except for list rows: otherwise all rows would count
 * as visible.
 */
function layoutOf(view: ViewNode, parent: ViewNode): object {
  const isContent = ({ tag }: ViewNode): boolean => parents.get(tag)?.name === 'RCTScrollView';
  if (isContent(view)) return { ...frame, height: view.children.length * ROW_HEIGHT };
  if (!isContent(parent)) return frame;
  return { ...frame, y: parent.children.indexOf(view) * ROW_HEIGHT, height: ROW_HEIGHT };
}

/** Sends the events that a device sends when a view appears on the screen. */
function sendFirstEvents(view: ViewNode, parent: ViewNode): void {
  const later = (event: string, payload: Members): unknown => setTimer(() => send(view, event, payload));
  if (view.props.onLayout) later('topLayout', { layout: layoutOf(view, parent) });
  // This view only renders its children after the event.
  if (view.name === 'RNCSafeAreaProvider') later('topInsetsChange', { insets, frame });
}

/** Whether a view covers the screen and catches every touch. A toast doesn't. */
export const isLayer = ({ name, props }: ViewNode): boolean =>
  name === 'ModalHostView' || (name === 'RNSFullWindowOverlay' && props.accessibilityContainerViewIsModal !== false);

/** Tags of the layers, in the order in which they opened. Each layer is above the previous ones. */
const layers: number[] = [];
export const heightOf = ({ tag }: ViewNode): number => layers.indexOf(tag);

function open(layer: ViewNode, parent: ViewNode): void {
  const isBelow = [...outwards(parent)].some((outer) => isLayer(outer) && heightOf(outer) < 0);
  if (isBelow) tell({ failure: 'A layer has opened together with the one around it, and lies below it.' });
  if (settings.system === 'ios' && layer.name === 'ModalHostView') {
    tell({ failure: 'iOS shows no modal while another one fades: the app waits for an answer that nobody can give.' });
  }
  layers.push(layer.tag);
}

let fieldWithCursor: ViewNode | undefined;
export const hasCursor = ({ tag }: ViewNode): boolean => tag === fieldWithCursor?.tag;

function leave(field: ViewNode): void {
  if (!hasCursor(field)) return;
  fieldWithCursor = undefined;
  send(field, 'topBlur');
}

export function enter(field: ViewNode): void {
  if (hasCursor(field)) return;
  if (fieldWithCursor) leave(fieldWithCursor);
  fieldWithCursor = field;
  send(field, 'topFocus');
}

/** Adds a view with its children. As on a device, new layers open from the inside out. */
function mount(view: ViewNode, parent: ViewNode): void {
  parents.set(view.tag, parent);
  const isNew = !places.has(view.tag);
  if (isNew) sendFirstEvents(view, parent);
  lastPlace += 1;
  places.set(view.tag, lastPlace);
  for (const child of view.children) mount(child, view);
  if (isNew && isLayer(view)) open(view, parent);
}

engine.nativeFabricUIManager = named('FabricUIManager', {
  createNode: (tag: number, name: string, _root: number, props: Members, handle: unknown) =>
    new ViewNode(tag, name, { ...props }, handle, []),
  // The renderer then adds the new children one by one.
  cloneNodeWithNewChildren: (view: ViewNode) => view.copy(null, []),
  cloneNodeWithNewChildrenAndProps: (view: ViewNode, props: Members) => view.copy(props, []),
  cloneNodeWithNewProps: (view: ViewNode, props: Members) => view.copy(props, view.children),
  appendChild: (parent: ViewNode, child: ViewNode) => {
    parent.children.push(child);
    return parent;
  },
  createChildSet: () => [],
  appendChildToSet: (set: ViewNode[], child: ViewNode) => {
    set.push(child);
  },
  completeRoot: (root: number, children: ViewNode[]) => {
    roots.set(root, children);
    aside(() => children.forEach((child) => mount(child, documentRoot)));
  },
  registerEventHandler: (handler: typeof dispatch) => {
    dispatch = handler;
  },
  dispatchCommand: (view: ViewNode, command: string) => {
    if (command === 'focus') setTimer(() => enter(view));
    if (command === 'blur') setTimer(() => leave(view));
  },
  setIsJSResponder: nothing,
  createViewTransitionInstance: nothing,
  startViewTransition: nothing,
  startViewTransitionReadyFinished: nothing,
  suspendOnActiveViewTransition: nothing,
  unstable_DefaultEventPriority: PRIORITY.usual,
  unstable_DiscreteEventPriority: PRIORITY.discrete,
  unstable_ContinuousEventPriority: PRIORITY.continuous,
  unstable_IdleEventPriority: PRIORITY.idle,
  unstable_getCurrentEventPriority: () => priority,
});

/** Yields the view itself, then its ancestors from the inside out. */
export function* outwards(view: ViewNode): Generator<ViewNode> {
  for (let at: ViewNode | undefined = view; at; at = parents.get(at.tag)) yield at;
}

const isInside = (view: ViewNode, outer: ViewNode): boolean => [...outwards(view)].some(({ tag }) => tag === outer.tag);

type Placed = (x: number, y: number, width: number, height: number) => void;
type Measured = (x: number, y: number, width: number, height: number, pageX: number, pageY: number) => void;

/** Lets React Native use the views like the DOM nodes of a web page. */
export const NativeDOMCxx = {
  linkRootNode: (tag: number, handle: unknown) => {
    documentRoot = new ViewNode(tag, 'document', {}, handle, []);
    return documentRoot;
  },
  // Touches bubble from a view to its parent with this. Without it, no press would arrive.
  getParentNode: ({ tag }: ViewNode) => parents.get(tag)?.handle ?? null,
  /** Returns the DOM's flags for "contained by", "contains", "follows" and "precedes". */
  compareDocumentPosition: (left: ViewNode, right: ViewNode) => {
    if (isInside(right, left)) return 16 + 4;
    if (isInside(left, right)) return 8 + 2;
    return (places.get(right.tag) ?? 0) > (places.get(left.tag) ?? 0) ? 4 : 2;
  },
  measure: (_view: ViewNode, answer: Measured) => answer(0, 0, width, height, 0, 0),
  measureInWindow: (_view: ViewNode, answer: Placed) => answer(0, 0, width, height),
  measureLayout: (_view: ViewNode, _from: ViewNode, _failed: () => void, answer: Placed) => answer(0, 0, width, height),
  setNativeProps: nothing,
};

commands.start = () => {
  const { runApplication } = engine.RN$AppRegistry as { runApplication: (name: string, given: Members) => void };
  runApplication('main', { rootTag: 1, initialProps: {}, fabric: true });
};
