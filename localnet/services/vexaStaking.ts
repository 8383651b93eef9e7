// What tests order of the two stakes on the layer-2 chain.
import { z } from "zod";
import { contractCall } from "../evm/contractCall";
import { VEXA_CONTRACTS } from "../evm/vexaContracts";
import { network } from "../mainOrTest";
import type { Desk } from "../service";

const endOrder = z.strictObject({ network, of: z.string().regex(/^0x[0-9a-f]{40}$/i) });
const pauseOrder = z.strictObject({
  network,
  stake: z.enum(["WKELV", "VEXA"]),
  paused: z.boolean().default(true),
});

const { WKELV_STAKE, VEXA_STAKE } = VEXA_CONTRACTS;

export function vexaStaking({ evmChain }: Desk) {
  return {
    /** The shortest lock is 30 days: this ends all of an address at once. */
    async endLocks(order: z.input<typeof endOrder>) {
      const { network: net, of } = endOrder.parse(order);
      const { data } = await contractCall("function endLock(address)", [of]);
      for (const to of [WKELV_STAKE, VEXA_STAKE])
        await evmChain("vexa", net).sendFromFaucet({ to, data });
    },
    async pause(order: z.input<typeof pauseOrder>) {
      const { network: net, stake, paused } = pauseOrder.parse(order);
      const { data } = await contractCall("function setPaused(bool)", [paused]);
      await evmChain("vexa", net).sendFromFaucet({
        to: stake === "WKELV" ? WKELV_STAKE : VEXA_STAKE,
        data,
      });
    },
  };
}
