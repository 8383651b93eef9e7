import type { Prerendered as Contract } from "./Prerendered.types";

// Phones use the system's own screen stack, which only creates a screen when it's shown.
export const Prerendered: Contract = ({ isInView, children }) => isInView && children;
