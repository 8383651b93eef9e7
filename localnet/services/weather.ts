import { z } from "zod";
import type { ServiceContext } from "../service";

const beginSchema = z.strictObject({ seed: z.int() });

export const weather = ({ weather: { begin, end } }: ServiceContext) => ({
  /** From now on, services are slow, sometimes fail, and change their prices. The same seed repeats the same faults. */
  begin: (input: z.input<typeof beginSchema>) => begin(beginSchema.parse(input).seed),
  end,
});
