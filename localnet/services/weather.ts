import { z } from "zod";
import type { Desk } from "../service";

const beginOrder = z.strictObject({ seed: z.int() });

export const weather = ({ weather: { begin, end } }: Desk) => ({
  /** From now on services are slow and fail, and what they ask moves; the same seed draws the same. */
  begin: (order: z.input<typeof beginOrder>) => begin(beginOrder.parse(order).seed),
  end,
});
