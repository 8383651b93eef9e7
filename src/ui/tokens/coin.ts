/** A coin's icon in a 32 by 32 view box: a round background with shapes on it, either filled or drawn as lines. */
export type Coin = {
  ground: string;
  shapes: readonly { d: string; line?: number; opacity?: number }[];
};
