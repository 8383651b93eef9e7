// Stands in for the phone's native renderer. It keeps the views that React Native creates, and lets a test read and
// touch them as a user would.
type ViewNode = {
  tag: number;
  view: string;
  props: Record<string, unknown>;
  instance: unknown;
  children: ViewNode[];
};

type Props = Record<string, unknown> | null | undefined;
type Handler = (instance: unknown, event: string, payload: object) => void;

const FRAME = { x: 0, y: 0, width: 390, height: 844 };
const noop = () => undefined;

export function createFakeRenderer() {
  let handler: Handler = noop;
  let roots: ViewNode[] = [];
  const laidOut = new Set<number>();

  const mergeProps = (props: ViewNode["props"], next: Props) => {
    const all = { ...props, ...next };
    for (const name of Object.keys(all)) if (all[name] === null) delete all[name];
    return all;
  };
  const fire = ({ instance, tag }: ViewNode, event: string, payload: object = {}) =>
    handler(instance, event, { target: tag, ...payload });

  /** Tells every view that it fills the screen, since nothing is measured here. */
  const layOut = (node: ViewNode) => {
    if (!laidOut.has(node.tag)) {
      laidOut.add(node.tag);
      if (node.props.onLayout) fire(node, "topLayout", { layout: FRAME });
    }
    node.children.forEach(layOut);
  };

  /** The native functions that React Native renders with. */
  const uiManager = {
    createNode: (tag: number, view: string, _root: number, props: Props, instance: unknown) => ({
      tag,
      view,
      props: mergeProps({}, props),
      instance,
      children: [],
    }),
    cloneNode: (node: ViewNode) => ({ ...node, children: [...node.children] }),
    cloneNodeWithNewChildren: (node: ViewNode) => ({ ...node, children: [] }),
    cloneNodeWithNewProps: (node: ViewNode, props: Props) => ({
      ...node,
      props: mergeProps(node.props, props),
    }),
    cloneNodeWithNewChildrenAndProps: (node: ViewNode, props: Props) => ({
      ...node,
      props: mergeProps(node.props, props),
      children: [],
    }),
    createChildSet: () => [],
    appendChild: (parent: ViewNode, child: ViewNode) => void parent.children.push(child),
    appendChildToSet: (set: ViewNode[], child: ViewNode) => void set.push(child),
    completeRoot: (_root: number, set: ViewNode[]) => {
      roots = set;
      setTimeout(() => roots.forEach(layOut));
    },
    registerEventHandler: (next: Handler) => {
      handler = next;
    },
    measure: (_: ViewNode, callback: (...place: number[]) => void) =>
      callback(0, 0, 100, 40, 10, 100),
    measureInWindow: (_: ViewNode, callback: (...place: number[]) => void) =>
      callback(10, 100, 100, 40),
    getBoundingClientRect: () => [10, 100, 100, 40],
    setNativeProps: noop,
    dispatchCommand: noop,
    setIsJSResponder: noop,
    sendAccessibilityEvent: noop,
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268_435_456,
    unstable_getCurrentEventPriority: () => 32,
  };

  /** Every view on the current screen. */
  const visible = (): ViewNode[] => {
    const found: ViewNode[] = [];
    const visit = (node: ViewNode) => {
      // Tabs in the background stay rendered, but are inactive.
      const { display, hidden, activityState } = node.props;
      if (display === "none" || hidden === true || activityState === 0) return;
      found.push(node);
      const isStack = node.view === "RNSScreenStack";
      (isStack ? node.children.slice(-1) : node.children).forEach(visit);
    };
    roots.forEach(visit);
    return found;
  };
  const textOf = (node: ViewNode): string =>
    node.view === "RCTRawText" ? String(node.props.text) : node.children.map(textOf).join("");
  const isText = ({ view }: ViewNode) => /^RCT(Virtual)?Text$/.test(view);

  /** Each text on the screen. Text outside a text view is an error, since a phone doesn't render it. */
  const texts = (): string[] => {
    const inTexts = new Set(
      visible()
        .filter(isText)
        .flatMap((node) => node.children),
    );
    const stray = visible().find((node) => node.view === "RCTRawText" && !inTexts.has(node));
    if (stray) throw new Error(`Text outside of a <Text> view: ${textOf(stray)}`);
    return visible().filter(isText).map(textOf);
  };

  const waitFor = async <T>(find: () => T | undefined, what: string): Promise<T> => {
    // Up to a minute, since the machine may be busy with other checks.
    for (let attempt = 0; attempt < 1200; attempt += 1) {
      const found = find();
      if (found !== undefined) return found;
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    throw new Error(`${what} never appeared. On the screen: ${texts().join(" | ")}`);
  };
  const see = (text: string) =>
    waitFor(() => texts().find((shown) => shown.includes(text)), `"${text}"`);

  const isDisabled = ({ props }: ViewNode) =>
    (props.accessibilityState as { disabled?: boolean } | undefined)?.disabled === true;
  const containsText = (node: ViewNode, text: string): boolean =>
    isText(node) ? textOf(node) === text : node.children.some((child) => containsText(child, text));

  /** Finds a button by its text or its icon's label, and waits until it's enabled. Skips titles with the same text. */
  const press = async (text: string) => {
    const target = await waitFor(() => {
      const found = visible().findLast(
        (node) =>
          node.props.accessible === true &&
          (node.props.accessibilityLabel === text || containsText(node, text)),
      );
      return found && !isDisabled(found) ? found : undefined;
    }, `An enabled "${text}" button`);
    const touch = { identifier: 0, pageX: 20, pageY: 110, target: target.tag, timestamp: 1 };
    const touches = { changedTouches: [touch], timestamp: 1 };
    fire(target, "topTouchStart", { ...touches, touches: [touch] });
    // A real touch lasts a moment too.
    await new Promise((resolve) => setTimeout(resolve, 60));
    fire(target, "topTouchEnd", { ...touches, touches: [] });
  };

  /** `field` is the field's accessibility label. */
  const type = async (field: string, text: string) => {
    const input = await waitFor(
      () =>
        visible().find(
          ({ view, props }) => view === "AndroidTextInput" && props.accessibilityLabel === field,
        ),
      `The field "${field}"`,
    );
    fire(input, "topChange", { text, eventCount: 1 });
  };

  return { uiManager, texts, see, press, type };
}

export type FakeRenderer = ReturnType<typeof createFakeRenderer>;
