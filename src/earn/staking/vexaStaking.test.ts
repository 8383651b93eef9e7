import type { Hex, PublicClient } from "viem";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { evmAccountOf } from "@/otherassets/keys/evmAccount";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { runFlow } from "../write/contractWrite";
import { readVexaStaking, stakeVexa } from "./vexaStaking";

localNetwork();
const networkMode = "MAIN_NET";
const privateKey = `0x${"c3".repeat(32)}` as const;
const account = { networkMode, privateKey, address: evmAccountOf(privateKey).address };
const AMOUNT = 10n ** 17n;
const DOWN = "The node is down";

/**
 * Reads the stake. If `functionName` is given, that call fails: because the contract refuses it or, with `isDown`,
 * because the node is down.
 */
function read(functionName?: string, isDown = false) {
  const client = createVexaClient(networkMode) as PublicClient;
  const readContract = (call: Parameters<PublicClient["readContract"]>[0]) => {
    if (call.functionName !== functionName) return client.readContract(call);
    if (isDown) return Promise.reject(new Error(DOWN));
    return client.readContract({ ...call, address: `0x${"7".repeat(40)}` });
  };
  return readVexaStaking({
    client: { ...client, readContract } as PublicClient,
    address: account.address as Hex,
    networkMode,
  });
}

test("a VEXA stake still loads if the contract refuses one of the other reads, but not if the node is down", async () => {
  jest.spyOn(console, "log").mockReturnValue(undefined);
  await loadMainNetConfig();
  // The first read makes the local network fund the wallet.
  await read();
  await runFlow(account, { name: "stake" }, (write) => stakeVexa(account, write, AMOUNT, 30));
  expect(await read()).toMatchObject({
    userStakeData: { amount: AMOUNT },
    lockStatus: { isLocked: true },
    poolData: { totalStaked: expect.any(BigInt) },
    currentRewards: expect.any(BigInt),
  });
  for (const [functionName, field] of [
    ["getLockStatus", "lockStatus"],
    ["getAssetPoolData", "poolData"],
    ["getCurrentRewardsBalance", "currentRewards"],
  ] as const) {
    const found = await read(functionName);
    expect(found.userStakeData).toEqual({ amount: AMOUNT });
    const unknown = Object.entries(found).filter(([, value]) => value === undefined);
    expect(unknown).toEqual([[field, undefined]]);
    await expect(read(functionName, true)).rejects.toThrow(DOWN);
  }
});
