// The `refreshControl` of every list that can be pulled to refresh. Browsers have none: see the other file.
export { RefreshControl } from "react-native";
