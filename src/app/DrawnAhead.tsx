import type { DrawnAhead as Contract } from "./DrawnAhead.types";

// A phone's stack of screens is the system's own: it is made where it shows.
export const DrawnAhead: Contract = ({ isInView, children }) => isInView && children;
