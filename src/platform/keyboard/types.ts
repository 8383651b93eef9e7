/** How much of the window the keyboard covers, and the position of its top edge on the screen. */
type KeyboardCover = { height: number; top: number };

export type OnScreenKeyboard = {
  /**
   * Call this at startup. From then on, browsers end the page above the keyboard, unless that would leave too little of
   * it, and never zoom in on fields.
   */
  adaptPage(): void;
  /**
   * Reports what the keyboard covers, or undefined once it has closed. If the page ends above the keyboard, that's a
   * height of 0, since the layout has already made room. Returns a function that stops listening.
   */
  onCoverChange(listener: (cover: KeyboardCover | undefined) => void): () => void;
};
