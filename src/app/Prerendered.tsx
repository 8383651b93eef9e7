import type { Prerendered as Contract } from "./Prerendered.types";

// A phone uses the system's own stack of screens, which is only created when it shows.
export const Prerendered: Contract = ({ isInView, children }) => isInView && children;
