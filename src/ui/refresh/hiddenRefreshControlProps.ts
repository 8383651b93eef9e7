/** Hides the platform's own spinner, since `RefreshStatusIndicator` shows the status. */
export const hiddenRefreshControlProps = {
  tintColor: "transparent",
  colors: ["transparent"],
  progressBackgroundColor: "transparent",
  progressViewOffset: -200,
};
