// The icons of the coins and tokens on the Norvane chain and its layer-2 chain: white lines on a color, mostly a
// letter. Wrapped coins have a ring, so that no one mistakes them for the coin itself.
import type { Coin } from "./coin";

const BLUE = "#146CFF";
const PURPLE = "#624DE3";
const RING = "M16 2.9a13.1 13.1 0 1 0 0 26.2a13.1 13.1 0 1 0 0-26.2z";

const plain = (ground: string, d: string): Coin => ({ ground, shapes: [{ d, line: 3 }] });
const wrapped = (ground: string, d: string): Coin => ({
  ground,
  shapes: [
    { d: RING, line: 1.4, opacity: 0.7 },
    { d, line: 2.6 },
  ],
});

export const OWN_COINS = {
  kelv: plain(BLUE, "M10.5 22.5v-13l11 13v-13"),
  wrappedKelv: wrapped(BLUE, "M11.8 21v-10l8.4 10v-10"),
  vexa: plain(PURPLE, "M9.5 10L16 22.5L22.5 10"),
  wrappedVexa: wrapped(PURPLE, "M11 11.5L16 21L21 11.5"),
  convexVexa: {
    ground: PURPLE,
    shapes: [
      { d: "M7.5 12.5a9 9 0 0 1 17 0", line: 2.2, opacity: 0.7 },
      { d: "M10.8 14L16 23.5L21.2 14", line: 2.8 },
    ],
  },
  dolv: plain("#0B8FAC", "M12.5 9.5h3a6.5 6.5 0 0 1 0 13h-3zM8.5 16h8"),
  doru: plain("#E8603C", "M12 22.5v-13h4.5a4 4 0 0 1 0 8H12M16.5 17.5l4.5 5M8.5 17.5H12"),
  userToken: {
    ground: "#5B6472",
    shapes: [
      {
        d: "M16 7.5l7.4 4.25v8.5L16 24.5l-7.4-4.25v-8.5zM16 13.2a2.8 2.8 0 1 0 0 5.6a2.8 2.8 0 1 0 0-5.6z",
        line: 2.2,
      },
    ],
  },
} satisfies Record<string, Coin>;
