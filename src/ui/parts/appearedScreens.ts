// The code of a screen may come after the screen has moved in, and who isn't there yet hears of no transition. So the
// stack notes for its screens which of them have appeared.
const appeared = new Set<string>();

type Place = { route: { key: string } };
type Transition = { data: { closing: boolean } };

/** For the `screenListeners` of the stack. */
export const notesAppearance = ({ route: { key } }: Place) => ({
  transitionEnd: ({ data }: Transition) => {
    if (data.closing) appeared.delete(key);
    else appeared.add(key);
  },
});

export const hasScreenAppeared = (key: string): boolean => appeared.has(key);
