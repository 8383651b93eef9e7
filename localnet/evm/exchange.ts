// The layer-2 chain's exchange: the published contracts, unchanged. Pools are found by the hash of the pool's code, so
// the contracts must not be recompiled.
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import path from "node:path";
import type { Abi, Hex } from "viem";
import type { Anvil } from "./anvil";
import { START } from "./genesis";
import { DEPLOYER, EXCHANGE, VEXA_TOKENS } from "./vexaContracts";

type Artifact = { abi: Abi; bytecode: Hex };

function readArtifact(file: string): Artifact {
  const found = createRequire(path.resolve("package.json")).resolve(`@uniswap/${file}`);
  return JSON.parse(readFileSync(found, "utf8")) as Artifact;
}
const readPeripheryArtifact = (contract: string) =>
  readArtifact(`v3-periphery/artifacts/contracts/${contract}.sol/${path.basename(contract)}.json`);

const NO_DESCRIPTOR = `0x${"0".repeat(40)}`;
/** Enough for the largest of these contracts, and for a new pool. */
const GAS = { gas: "0x5b8d80", gasPrice: "0x77359400" };

const { ZIRED, WKELV, DORU } = VEXA_TOKENS;
const COIN = 10n ** 18n;
const DOLLAR = 10n ** 6n;

/** Initially, a ZIRED costs two dollars, and a WKELV half a dollar. */
const POOLS = [
  { token: ZIRED, fee: 500, amount: 1_000_000n * COIN, dollars: 2_000_000n * DOLLAR },
  { token: ZIRED, fee: 3000, amount: 1_000_000n * COIN, dollars: 2_000_000n * DOLLAR },
  { token: ZIRED, fee: 10_000, amount: 1_000_000n * COIN, dollars: 2_000_000n * DOLLAR },
  { token: WKELV, fee: 3000, amount: 4_000_000n * COIN, dollars: 2_000_000n * DOLLAR },
];
const FULL_RANGE: Record<number, number> = { 500: 887_270, 3000: 887_220, 10_000: 887_200 };

function squareRoot(value: bigint): bigint {
  let root = 1n << BigInt(Math.ceil(value.toString(2).length / 2));
  for (;;) {
    const next = (root + value / root) / 2n;
    if (next >= root) return root;
    root = next;
  }
}

/**
 * All blocks made here get the first block's time. A chain's time never goes back, so if they got the current time,
 * later transactions couldn't be repeated at their original times after a restart, and would miss their deadlines.
 */
export async function deployExchange(node: Anvil): Promise<void> {
  const { encodeDeployData, encodeFunctionData, erc20Abi, maxUint256 } = await import("viem");
  const send = async (data: Hex, to?: string) => {
    const transaction = { from: DEPLOYER, to, data, ...GAS };
    const { error } = await node.ask("eth_sendTransaction", [transaction]);
    if (error) throw new Error(`The exchange can't be deployed: ${error.message}`);
  };
  await node.ask("anvil_impersonateAccount", [DEPLOYER]);

  await send(
    readArtifact("v3-core/artifacts/contracts/UniswapV3Factory.sol/UniswapV3Factory.json").bytecode,
  );
  const manager = readPeripheryArtifact("NonfungiblePositionManager");
  for (const [{ abi, bytecode }, ...more] of [
    [readPeripheryArtifact("SwapRouter")],
    [readPeripheryArtifact("lens/QuoterV2")],
    [manager, NO_DESCRIPTOR],
  ] as [Artifact, ...string[]][]) {
    await send(encodeDeployData({ abi, bytecode, args: [EXCHANGE.FACTORY, ZIRED, ...more] }));
  }
  await node.mine(START);

  for (const token of [ZIRED, WKELV, DORU]) {
    const args = [EXCHANGE.POSITION_MANAGER as Hex, maxUint256] as const;
    await send(encodeFunctionData({ abi: erc20Abi, functionName: "approve", args }), token);
  }
  const call = (functionName: string, args: unknown[]) =>
    send(encodeFunctionData({ abi: manager.abi, functionName, args }), EXCHANGE.POSITION_MANAGER);
  for (const { token, fee, amount, dollars } of POOLS) {
    // The dollar token has the higher address in each pair, so the price is in dollars.
    const price = squareRoot((dollars << 192n) / amount);
    await call("createAndInitializePoolIfNecessary", [token, DORU, fee, price]);
    const range = FULL_RANGE[fee]!;
    await call("mint", [
      {
        token0: token,
        token1: DORU,
        fee,
        tickLower: -range,
        tickUpper: range,
        amount0Desired: amount,
        amount1Desired: dollars,
        amount0Min: 0n,
        amount1Min: 0n,
        recipient: DEPLOYER,
        deadline: maxUint256,
      },
    ]);
    await node.mine(START);
  }
  await node.ask("anvil_stopImpersonatingAccount", [DEPLOYER]);
}
