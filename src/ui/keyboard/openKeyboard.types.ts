/** Brings the on-screen keyboard back for a field that may have the focus already. */
export type OpenKeyboard = (input: { focus(): void; blur(): void }) => void;
