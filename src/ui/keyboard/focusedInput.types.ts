/**
 * Describes how the focused field is found and measured in the window.
 */
export type Measurable = {
  measureInWindow(tell: (x: number, y: number, width: number, height: number) => void): void;
};

export type FocusedInput = () => Measurable | null;
