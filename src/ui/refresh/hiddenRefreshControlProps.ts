/** Makes the platform's own spinner invisible, as `RefreshStatusIndicator` tells how the refresh goes. */
export const hiddenRefreshControlProps = {
  tintColor: "transparent",
  colors: ["transparent"],
  progressBackgroundColor: "transparent",
  progressViewOffset: -200,
};
