// Commands that let tests control the two stakes on the layer-2 chain.
import { z } from "zod";
import { contractCall } from "../evm/contractCall";
import { VEXA_CONTRACTS } from "../evm/vexaContracts";
import { networkSchema } from "../mainOrTest";
import type { ServiceContext } from "../service";

const endSchema = z.strictObject({
  network: networkSchema,
  of: z.string().regex(/^0x[0-9a-f]{40}$/i),
});
const pauseSchema = z.strictObject({
  network: networkSchema,
  stake: z.enum(["WKELV", "VEXA"]),
  paused: z.boolean().default(true),
});

const { WKELV_STAKE, VEXA_STAKE } = VEXA_CONTRACTS;

export function vexaStaking({ evmChain }: ServiceContext) {
  return {
    /** Ends all locks of an address immediately, since even the shortest one lasts 30 days. */
    async endLocks(input: z.input<typeof endSchema>) {
      const { network: net, of } = endSchema.parse(input);
      const { data } = await contractCall("function endLock(address)", [of]);
      for (const to of [WKELV_STAKE, VEXA_STAKE])
        await evmChain("vexa", net).sendFromFaucet({ to, data });
    },
    async pause(input: z.input<typeof pauseSchema>) {
      const { network: net, stake, paused } = pauseSchema.parse(input);
      const { data } = await contractCall("function setPaused(bool)", [paused]);
      await evmChain("vexa", net).sendFromFaucet({
        to: stake === "WKELV" ? WKELV_STAKE : VEXA_STAKE,
        data,
      });
    },
  };
}
