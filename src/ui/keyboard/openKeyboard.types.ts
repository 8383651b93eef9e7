/** Reopens the on-screen keyboard for a field that may already have the focus. */
export type OpenKeyboard = (input: { focus(): void; blur(): void }) => void;
