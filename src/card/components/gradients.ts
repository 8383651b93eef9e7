/** From the top left corner to the bottom right. */
export const CARD_ACTION_GRADIENT_DARK = ["#16202F", "#101722"] as const;
export const CARD_ACTION_GRADIENT_LIGHT = ["#F2F6FE", "#E9F0FB"] as const;
/** Drawn over a frozen card. */
export const CARD_FROZEN_GRADIENT = [
  "rgba(145, 174, 202, 0.30)",
  "rgba(54, 83, 112, 0.36)",
] as const;
