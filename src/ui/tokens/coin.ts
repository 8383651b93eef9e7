/** A coin's face on a field of 32 by 32: a round ground and shapes on it, filled or drawn with a line. */
export type Coin = {
  ground: string;
  shapes: readonly { d: string; line?: number; opacity?: number }[];
};
