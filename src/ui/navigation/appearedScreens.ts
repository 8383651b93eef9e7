// A screen's code may finish loading after the transition that opened the screen, too late to listen for that
// transition. So the stack records which screens have appeared.
const appeared = new Set<string>();

type ScreenRef = { route: { key: string } };
type Transition = { data: { closing: boolean } };

/** Pass this to the stack as `screenListeners`. */
export const trackAppearance = ({ route: { key } }: ScreenRef) => ({
  transitionEnd: ({ data }: Transition) => {
    if (data.closing) appeared.delete(key);
    else appeared.add(key);
  },
});

export const hasScreenAppeared = (key: string): boolean => appeared.has(key);
