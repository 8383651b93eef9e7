// The code of a screen may come after the screen has moved in, and who isn't there yet hears of no transition. So the
// stack notes for its screens which of them have appeared.
const appeared = new Set<string>();

type ScreenRef = { route: { key: string } };
type Transition = { data: { closing: boolean } };

/** For the `screenListeners` of the stack. */
export const trackAppearance = ({ route: { key } }: ScreenRef) => ({
  transitionEnd: ({ data }: Transition) => {
    if (data.closing) appeared.delete(key);
    else appeared.add(key);
  },
});

export const hasScreenAppeared = (key: string): boolean => appeared.has(key);
