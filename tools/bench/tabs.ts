/** The tabs of the home, each with a text that nothing but its screen has. */
export const TABS = {
  Vexa: "Dashboard",
  "Other Assets": "ETH",
  "Zovid & Ivuv": "Quick Actions",
  "Mining Pools": "Create Account",
  Card: "Send code",
  Norvane: "Register New NVT",
};
