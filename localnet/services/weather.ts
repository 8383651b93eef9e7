import { z } from "zod";
import type { ServiceContext } from "../service";

const beginSchema = z.strictObject({ seed: z.int() });

export const weather = ({ weather: { begin, end } }: ServiceContext) => ({
  /** From now on services are slow and fail, and what they ask moves; the same seed draws the same. */
  begin: (input: z.input<typeof beginSchema>) => begin(beginSchema.parse(input).seed),
  end,
});
