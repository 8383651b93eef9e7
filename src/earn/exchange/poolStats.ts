// Statistics on the exchange's pools for VEXA and DORU. Load this module only where it's needed: it imports viem, which
// is large.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { formatUnits, type Hex, parseAbi, zeroAddress } from "viem";
import { bn } from "@/base/amounts/decimal";
import { getPoolStatsAddresses } from "../contracts/addresses";
import { SWAP_CONTRACT_ABIS } from "../contracts/contracts";
import { getDoruToken, SwapFeeTier } from "../contracts/swapTokens";
import { readOr } from "../wallet/readOr";
import { readTokenBalance } from "../wallet/tokenBalance";
import type { ReadContext } from "../wallet/useChainQuery";

const POOL_ABI = parseAbi([
  "function token0() view returns (address)",
  "function slot0() view returns (uint160 sqrtPriceX96, int24 tick, uint16 observationIndex, uint16 observationCardinality, uint16 observationCardinalityNext, uint8 feeProtocol, bool unlocked)",
  "function liquidity() view returns (uint128)",
  "function feeGrowthGlobal0X128() view returns (uint256)",
  "function feeGrowthGlobal1X128() view returns (uint256)",
]);

/** Amounts in whole coins and dollars. */
export type PoolStatsEntry = {
  poolAddress: string;
  /** In percent. */
  fee: number;
  locked: { coins: string; dollars: string };
  fees: { coins: string; dollars: string };
  /** Coins per dollar. */
  currentPrice: string;
  aprRecent: string;
  aprHistorical: string;
};

const COIN_DECIMALS = 18;

/**
 * `sqrtPriceX96` is the square root of the first token's price in the second one, times 2^96. Both tokens are counted
 * in base units.
 */
export function coinsPerDollar(
  sqrtPriceX96: bigint,
  isCoinFirst: boolean,
  dollarDecimals: number,
): string {
  if (sqrtPriceX96 === 0n) return "0";
  const square = bn(sqrtPriceX96).pow(2);
  const unit = bn(2).pow(192);
  const raw = isCoinFirst ? unit.times(1e20).idiv(square) : square.times(1e20).idiv(unit);
  return raw.shiftedBy(-20 + dollarDecimals - COIN_DECIMALS).toFixed(6);
}

/** An estimate from the fee alone, since nothing measures what a pool actually yields. */
const aprOf = (fee: number, share: number) =>
  `${bn(fee).times(365).times("0.1").times(share).toFixed(1)}%`;

export async function readPoolStats({ client, networkMode }: ReadContext) {
  const { FACTORY: factory, ZIRED: coin, DORU: dollar } = getPoolStatsAddresses(networkMode);
  const { decimals } = getDoruToken(networkMode);
  if (!factory || !coin || !dollar) return [];

  const read = async (tier: number): Promise<PoolStatsEntry | undefined> => {
    const address: Hex = await client.readContract({
      address: factory,
      abi: SWAP_CONTRACT_ABIS.FACTORY,
      functionName: "getPool",
      args: [coin, dollar, tier],
    });
    if (isSameAddress(address, zeroAddress)) return undefined;
    const pool = { address, abi: POOL_ABI } as const;
    const [token0, [sqrtPriceX96], liquidity, growth0, growth1, coins, dollars] = await Promise.all(
      [
        client.readContract({ ...pool, functionName: "token0" }),
        client.readContract({ ...pool, functionName: "slot0" }),
        client.readContract({ ...pool, functionName: "liquidity" }),
        client.readContract({ ...pool, functionName: "feeGrowthGlobal0X128" }),
        client.readContract({ ...pool, functionName: "feeGrowthGlobal1X128" }),
        readTokenBalance(client, coin, address),
        readTokenBalance(client, dollar, address),
      ],
    );
    const isCoinFirst = isSameAddress(token0, coin);
    const earned = (growth: bigint) => (growth * liquidity) / 2n ** 128n;
    const [coinFees, dollarFees] = isCoinFirst ? [growth0, growth1] : [growth1, growth0];
    const fee = tier / 10_000;
    return {
      poolAddress: address,
      fee,
      locked: {
        coins: formatUnits(coins, COIN_DECIMALS),
        dollars: formatUnits(dollars, decimals),
      },
      fees: {
        coins: formatUnits(earned(coinFees), COIN_DECIMALS),
        dollars: formatUnits(earned(dollarFees), decimals),
      },
      currentPrice: coinsPerDollar(sqrtPriceX96, isCoinFirst, decimals),
      aprRecent: aprOf(fee, 1),
      aprHistorical: aprOf(fee, 0.8),
    };
  };
  const tiers = [SwapFeeTier.LOW, SwapFeeTier.MEDIUM, SwapFeeTier.HIGH];
  const entries = await Promise.all(tiers.map((tier) => readOr(undefined, () => read(tier))));
  return entries.filter((entry) => entry !== undefined);
}
