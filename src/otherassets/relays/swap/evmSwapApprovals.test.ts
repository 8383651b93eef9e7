import { decodeFunctionData, erc20Abi, maxUint256, parseTransaction } from "viem";
import { privateKeyToAddress } from "viem/accounts";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { getContractAddressByAssetId } from "../../assets/tokenContracts";
import { otherAssetsSection } from "../../endpoints/urls";
import { buildSignedSwapGaslessApprovals, planSwapGaslessApprovals } from "./evmSwapApprovals";

const net = localNetwork();
const privateKey = "11".repeat(32);
const me = privateKeyToAddress(`0x${privateKey}`);
const spender = privateKeyToAddress(`0x${"22".repeat(32)}`);

beforeEach(loadMainNetConfig);

test.each([
  [1, 10n, []],
  [1, 0n, ["max"]],
  [1, 9n, ["zero", "max"]],
  [11_155_111, 9n, ["zero", "max"]],
  [56, 9n, ["max"]],
  [5, 0n, undefined],
])("on chain %p with allowance %p, spending 10 needs %p", (chainId, allowance, plan) => {
  const make = () => planSwapGaslessApprovals(chainId, allowance, 10n);
  if (plan) expect(make()).toEqual(plan);
  else expect(make).toThrow("GASLESS_REQUEST_INVALID");
});

const payload = (change: object = {}) => {
  const token = getContractAddressByAssetId("MAIN_NET", "usdt-erc20", otherAssetsSection())!;
  return {
    gasless: { chain_id: 1, token_address: token, approval_gas_price: "500000000000" },
    domain: { chainId: 1 },
    request: { from: me, tokenAddress: token },
    totalAmount: 10n,
    approvalSpender: spender,
    approvalGasLimit: 60_000n,
    ...change,
  };
};
const build = (change?: object, allowance = 9n) =>
  buildSignedSwapGaslessApprovals("MAIN_NET", "ethereum", privateKey, payload(change), allowance);

test("an allowance is reset and then raised at 20% above the relay's gas price, even if the node reports no price", async () => {
  net.next({ method: "eth_gasPrice", status: 503 });
  const approvals = (await build()).map((signed) => parseTransaction(signed));
  expect(approvals).toMatchObject([
    { type: "legacy", chainId: 1, gas: 60_000n, gasPrice: 600_000_000_000n },
    { nonce: 1 },
  ]);
  const amounts = approvals.map(({ data }) => decodeFunctionData({ abi: erc20Abi, data: data! }));
  expect(amounts).toMatchObject([{ args: [spender, 0n] }, { args: [spender, maxUint256] }]);
});

test.each([
  ["the deposit is for another chain", { domain: { chainId: 56 } }, "GASLESS_REQUEST_INVALID"],
  [
    "the deposit is for another token",
    { request: { from: me, tokenAddress: spender } },
    "GASLESS_REQUEST_INVALID",
  ],
  ["the spender is missing", { approvalSpender: undefined }, "GASLESS_DETAIL_UNAVAILABLE"],
])("nothing is signed and no node is called if %s", async (_, change, refusal) => {
  const before = net.calls().length;
  await expect(build(change)).rejects.toThrow(refusal);
  expect(net.calls()).toHaveLength(before);
});

test("a sufficient allowance needs no approval, and only the sender's key can sign one", async () => {
  expect(await build({}, 10n)).toEqual([]);
  const { tokenAddress } = payload().request;
  const request = { from: spender, tokenAddress };
  await expect(build({ request })).rejects.toThrow("GASLESS_REQUEST_INVALID");
});
