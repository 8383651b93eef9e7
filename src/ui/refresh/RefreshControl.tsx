// The `refreshControl` of every list with pull to refresh. Browsers have none of their own: see
// `RefreshControl.web.tsx`.
export { RefreshControl } from "react-native";
