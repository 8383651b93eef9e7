// Commands that let tests trade on the layer-2 chain's exchange, as other users would.
import { z } from "zod";
import { contractCall } from "../evm/contractCall";
import { FAUCET } from "../evm/genesis";
import { tokenAddress } from "../evm/networks";
import { EXCHANGE, VEXA_TOKENS } from "../evm/vexaContracts";
import { networkSchema } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { currentContractReaderOf } from "../vexa/contractReader";

const tokenSchema = z.enum(["ZIRED", "WKELV", "DORU"]);
const tradeSchema = z.strictObject({
  network: networkSchema,
  give: tokenSchema,
  take: tokenSchema,
  /** The pool's fee, in millionths. */
  fee: z.int().positive().default(3000),
  /** In base units of the token that's sold. */
  amount: z.string().regex(/^\d+$/),
});
const feesSchema = z.strictObject({ network: networkSchema, position: z.int().positive() });

const MAX_UINT256 = (1n << 256n) - 1n;

export function vexaExchange({ evmChain }: ServiceContext) {
  type Net = z.output<typeof networkSchema>;
  const callContract = async (net: Net, to: string, signature: string, ...args: unknown[]) => {
    const { data } = await contractCall(`function ${signature}`, args);
    return evmChain("vexa", net).sendFromFaucet({ to, data });
  };

  async function trade(net: Net, give: string, take: string, fee: number, amount: bigint) {
    await callContract(net, give, "approve(address, uint256)", EXCHANGE.SWAP_ROUTER, MAX_UINT256);
    await callContract(
      net,
      EXCHANGE.SWAP_ROUTER,
      "exactInputSingle((address, address, uint24, address, uint256, uint256, uint256, uint160))",
      [give, take, fee, FAUCET, MAX_UINT256, amount, 0n, 0n],
    );
  }

  return {
    /** Makes a trade, which moves the pool's price. */
    trade(input: z.input<typeof tradeSchema>) {
      const { network: net, give, take, fee, amount } = tradeSchema.parse(input);
      return trade(net, VEXA_TOKENS[give], VEXA_TOKENS[take], fee, BigInt(amount));
    },
    /**
     * Trades back and forth in a position's pool, so that the position earns fees. They only show once the position
     * changes, so this also adds a tiny amount of liquidity.
     */
    async earnFees(input: z.input<typeof feesSchema>) {
      const { network: net, position } = feesSchema.parse(input);
      const found = await currentContractReaderOf(evmChain("vexa", net))<readonly unknown[]>(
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
        await callContract(
          net,
          of,
          "approve(address, uint256)",
          EXCHANGE.POSITION_MANAGER,
          MAX_UINT256,
        );
      }
      await callContract(
        net,
        EXCHANGE.POSITION_MANAGER,
        "increaseLiquidity((uint256, uint256, uint256, uint256, uint256, uint256))",
        [
          BigInt(position),
          plentyOf(one) / 100_000_000n,
          plentyOf(other) / 100_000_000n,
          0n,
          0n,
          MAX_UINT256,
        ],
      );
    },
  };
}
