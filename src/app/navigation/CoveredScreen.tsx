import { enableFreeze } from "react-native-screens";
import type { CoveredScreen as Contract } from "./CoveredScreen.types";

// On a phone the native stack does it, once the new screen has slid over the old one.
enableFreeze(true);

export const CoveredScreen: Contract = ({ children }) => children;
