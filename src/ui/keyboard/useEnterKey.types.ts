/** Enter in the last field of a form presses the form's main button. */
export type UseEnterKey = () => void;
