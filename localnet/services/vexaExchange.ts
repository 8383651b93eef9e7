// What tests order of the exchange on the layer-2 chain: others who trade there.
import { z } from "zod";
import { contractCall } from "../evm/contractCall";
import { FAUCET } from "../evm/genesis";
import { tokenAddress } from "../evm/networks";
import { EXCHANGE, VEXA_TOKENS } from "../evm/vexaContracts";
import { network } from "../mainOrTest";
import type { Desk } from "../service";
import { presentReaderOf } from "../vexa/reading";

const token = z.enum(["ZIRED", "WKELV", "DORU"]);
const tradeOrder = z.strictObject({
  network,
  give: token,
  take: token,
  /** Of the pool, in millionths. */
  fee: z.int().positive().default(3000),
  /** In base units of what is given. */
  amount: z.string().regex(/^\d+$/),
});
const feesOrder = z.strictObject({ network, position: z.int().positive() });

const MOST = (1n << 256n) - 1n;

export function vexaExchange({ evmChain }: Desk) {
  type Net = z.output<typeof network>;
  const act = async (net: Net, to: string, signature: string, ...args: unknown[]) => {
    const { data } = await contractCall(`function ${signature}`, args);
    return evmChain("vexa", net).sendFromFaucet({ to, data });
  };

  async function trade(net: Net, give: string, take: string, fee: number, amount: bigint) {
    await act(net, give, "approve(address, uint256)", EXCHANGE.SWAP_ROUTER, MOST);
    await act(
      net,
      EXCHANGE.SWAP_ROUTER,
      "exactInputSingle((address, address, uint24, address, uint256, uint256, uint256, uint160))",
      [give, take, fee, FAUCET, MOST, amount, 0n, 0n],
    );
  }

  return {
    /** Moves a pool's price. */
    trade(order: z.input<typeof tradeOrder>) {
      const { network: net, give, take, fee, amount } = tradeOrder.parse(order);
      return trade(net, VEXA_TOKENS[give], VEXA_TOKENS[take], fee, BigInt(amount));
    },
    /** Others trade in the pool of a position, to and fro. Fees count from the next touch on, so it gets a speck. */
    async earnFees(order: z.input<typeof feesOrder>) {
      const { network: net, position } = feesOrder.parse(order);
      const found = await presentReaderOf(evmChain("vexa", net))<readonly unknown[]>(
        EXCHANGE.POSITION_MANAGER,
        "function positions(uint256) view returns (uint96, address, address, address, uint24, int24, int24, uint128, uint256, uint256, uint128, uint128)",
        BigInt(position),
      );
      const [one, other, fee] = [found[2] as string, found[3] as string, Number(found[4])];
      const dollar = tokenAddress("vexa", net, net === "main" ? "DORU" : "DORUs");
      const plentyOf = (of: string) => 100_000n * 10n ** (of.toLowerCase() === dollar ? 6n : 18n);
      await trade(net, one, other, fee, plentyOf(one));
      await trade(net, other, one, fee, plentyOf(other));
      for (const of of [one, other]) {
        await act(net, of, "approve(address, uint256)", EXCHANGE.POSITION_MANAGER, MOST);
      }
      await act(
        net,
        EXCHANGE.POSITION_MANAGER,
        "increaseLiquidity((uint256, uint256, uint256, uint256, uint256, uint256))",
        [
          BigInt(position),
          plentyOf(one) / 100_000_000n,
          plentyOf(other) / 100_000_000n,
          0n,
          0n,
          MOST,
        ],
      );
    },
  };
}
