import type { Prerendered as Contract } from "./Prerendered.types";

// A phone's stack of screens is the system's own: it is made where it shows.
export const Prerendered: Contract = ({ isInView, children }) => isInView && children;
