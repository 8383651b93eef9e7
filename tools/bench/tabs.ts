/** The tabs of the home screen, each with a text that only its own screen contains. */
export const TABS = {
  Vexa: "Dashboard",
  "Other Assets": "ETH",
  "Zovid & Ivuv": "Quick Actions",
  "Mining Pools": "Create Account",
  Card: "Send code",
  Norvane: "Register New NVT",
};
