/** How much of the window it covers, and the height on the screen at which it begins. */
type KeyboardCover = { height: number; top: number };

/** The on-screen keyboard. */
export type OnScreenKeyboard = {
  /**
   * Tells what it covers, and undefined once it is gone. What the system cuts off the window itself doesn't
   * count: there the layout has made room already. Gives back the function that stops listening.
   */
  onCoverChange(listener: (cover: KeyboardCover | undefined) => void): () => void;
};
