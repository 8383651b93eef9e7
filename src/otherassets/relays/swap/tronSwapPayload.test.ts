import { TronWeb } from "tronweb";
import { recoverTypedDataAddress, type Hex } from "viem";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { otherAssetsSection } from "../../endpoints/urls";
import { requireOtherAssetsChainId } from "../../endpoints/chainGuards";
import { resolveTronGaslessContracts, TRON_GASLESS_MAX_UINT256 } from "../tron/tronRules";
import { submitTronGaslessApprove } from "../tron/tronRelay";
import {
  buildSignedTronSwapApproval,
  readTronSwapChainTimestamp,
  readTronSwapGaslessAllowance,
  signTronSwapGaslessPayload,
  validateTronSwapGaslessPayload,
  type TronSwapGaslessDetail,
} from "./tronSwapPayload";

const net = localNetwork();
const privateKey = "11".repeat(32);
const addressOf = (key: string) => TronWeb.address.fromPrivateKey(key) as string;
const me = addressOf(privateKey);
const deposit = addressOf("22".repeat(32));
const stranger = addressOf("33".repeat(32));

beforeEach(async () => {
  await loadMainNetConfig();
  await net.tron.pay({ to: me, amount: "9000000", token: "USDT" });
});

function sample() {
  const { tokenAddress, forwarderAddress } = resolveTronGaslessContracts(
    "MAIN_NET",
    otherAssetsSection(),
  )!;
  const chainId = requireOtherAssetsChainId("MAIN_NET", "tron");
  const order = {
    direction: "buy_nvt",
    gas_payment_method: "usdt",
    token: "USDT",
    user_evm_address: me as string | undefined,
    deposit_address: deposit,
    amount_in: "2000000",
  };
  const gasless = {
    status: "awaiting_signature",
    domain: {
      name: "USDTForwarder",
      version: "2",
      chainId,
      verifyingContract: forwarderAddress,
    },
    forward_request: {
      from: me,
      to: deposit,
      amount: "2500000" as string | undefined,
      fee: "500000",
      nonce: "18446744073709551615",
      deadline: 1180,
    },
    token_address: tokenAddress,
    relay_address: forwarderAddress,
    chain_id: chainId,
    token_decimals: 6,
    fee_type: "flat",
    fee: "500000",
    fee_value: "500000" as string | number,
    total_amount: "2500000",
    net_amount: "2000000",
    required_allowance: "2500000",
    approval_required: false,
    approval: {
      owner_address: me,
      contract_address: tokenAddress,
      spender_address: forwarderAddress,
      amount: TRON_GASLESS_MAX_UINT256,
      fee_limit_sun: 20_000_000,
      expiration_extension_seconds: 540,
    } as TronSwapGaslessDetail["approval"],
  };
  return { order, gasless };
}
type Sample = ReturnType<typeof sample>;

const validate = ({ order, gasless }: Sample) =>
  validateTronSwapGaslessPayload({
    networkMode: "MAIN_NET",
    order,
    gasless,
    walletAddress: me,
    tokenAddress: resolveTronGaslessContracts("MAIN_NET", otherAssetsSection())!.tokenAddress,
    tokenDecimals: 6,
    chainId: requireOtherAssetsChainId("MAIN_NET", "tron"),
    nowSeconds: 1000n,
  });

/** Replaces the forwarder everywhere, as a malicious relay would to get its own contract approved. */
function nameForwarder({ gasless }: Sample, address: string) {
  gasless.relay_address = address;
  gasless.domain.verifyingContract = address;
  gasless.approval!.spender_address = address;
}

const INVALID = "GASLESS_REQUEST_INVALID";
const LATE = "GASLESS_DEADLINE_TOO_CLOSE";
test.each<[string, (sample: Sample) => unknown, string | undefined]>([
  ["is accepted if it matches the order", () => undefined, undefined],
  [
    "is accepted if the order has no user address",
    ({ order }) => (order.user_evm_address = undefined),
    undefined,
  ],
  [
    "is rejected if the order is another user's",
    ({ order }) => (order.user_evm_address = stranger),
    INVALID,
  ],
  ["is rejected if the order is a sale", ({ order }) => (order.direction = "sell_nvt"), INVALID],
  [
    "is rejected if it goes to another address",
    ({ gasless }) => (gasless.forward_request.to = stranger),
    INVALID,
  ],
  [
    "is rejected if the order is for another amount",
    ({ order }) => (order.amount_in = "1900000"),
    INVALID,
  ],
  [
    "is rejected if one of its fees is a number instead of a string",
    ({ gasless }) => (gasless.fee_value = 500_000),
    INVALID,
  ],
  [
    "is rejected if it's one second too close to its deadline",
    ({ gasless }) => (gasless.forward_request.deadline = 1179),
    LATE,
  ],
  [
    "is rejected if there's too little time left for its approval",
    ({ gasless }) => (gasless.approval_required = true),
    LATE,
  ],
  [
    "is rejected if its nonce is too high",
    ({ gasless }) => (gasless.forward_request.nonce = "18446744073709551616"),
    INVALID,
  ],
  ["is rejected if it uses another forwarder", (given) => nameForwarder(given, stranger), INVALID],
  [
    "is rejected if it uses another forwarder and needs an approval",
    (given) => {
      nameForwarder(given, stranger);
      given.gasless.approval_required = true;
      given.gasless.forward_request.deadline = 1300;
    },
    INVALID,
  ],
  [
    "is rejected if its approval is missing",
    ({ gasless }) => {
      Object.assign(gasless, { approval_required: true, approval: undefined });
      gasless.forward_request.deadline = 1300;
    },
    "GASLESS_DETAIL_UNAVAILABLE",
  ],
])("a deposit %s", (_, change, refusal) => {
  const given = sample();
  change(given);
  if (refusal) expect(() => validate(given)).toThrow(refusal);
  else expect(validate(given)).toMatchObject({ from: me, total: 2_500_000n, deadline: 1180n });
});

test("no approval is signed for another spender, token, or fee limit", async () => {
  const { gasless } = sample();
  const build = (change: object) =>
    buildSignedTronSwapApproval({
      networkMode: "MAIN_NET",
      privateKey,
      approval: { ...gasless.approval, ...change },
    });
  await expect(build({ spender_address: stranger })).rejects.toThrow(INVALID);
  await expect(build({ contract_address: stranger })).rejects.toThrow(INVALID);
  await expect(build({ fee_limit_sun: 1 })).rejects.toThrow(INVALID);
  expect(net.calls({ path: "triggersmartcontract" })).toHaveLength(0);
});

test("the relay accepts the signed approval, and the request is signed by its sender", async () => {
  const { gasless } = sample();
  const approval = await buildSignedTronSwapApproval({
    networkMode: "MAIN_NET",
    privateKey,
    approval: gasless.approval!,
  });
  const answer = await submitTronGaslessApprove("MAIN_NET", {
    txId: approval.tx_id,
    rawDataHex: approval.raw_data_hex,
    signature: approval.signature,
  });
  expect(answer).toEqual({ txId: approval.tx_id });

  const { amount, ...request } = gasless.forward_request;
  const signature = signTronSwapGaslessPayload({
    networkMode: "MAIN_NET",
    privateKey: `0X${privateKey}`,
    gasless: { ...gasless, forward_request: { ...request, transferAmount: amount } },
  });
  // Recovers the signer with another library's implementation of the same standard.
  const evmForm = (address: string): Hex => `0x${TronWeb.address.toHex(address).slice(2)}`;
  const { domain } = gasless;
  const signer = await recoverTypedDataAddress({
    domain: { ...domain, verifyingContract: evmForm(domain.verifyingContract) },
    types: {
      ForwardRequest: [
        { name: "from", type: "address" },
        { name: "to", type: "address" },
        { name: "amount", type: "uint256" },
        { name: "fee", type: "uint256" },
        { name: "nonce", type: "uint256" },
        { name: "deadline", type: "uint256" },
      ],
    },
    primaryType: "ForwardRequest",
    message: {
      from: evmForm(me),
      to: evmForm(deposit),
      amount: BigInt(amount!),
      fee: BigInt(request.fee),
      nonce: BigInt(request.nonce),
      deadline: BigInt(request.deadline),
    },
    signature: signature as Hex,
  });
  expect(signer.toLowerCase()).toBe(evmForm(me).toLowerCase());
});

test("the chain's time and the forwarder's allowance can be read", async () => {
  const seconds = Number(await readTronSwapChainTimestamp("MAIN_NET"));
  expect(Math.abs(seconds - Date.now() / 1000)).toBeLessThan(10);
  const { gasless } = sample();
  const question = {
    networkMode: "MAIN_NET",
    tokenAddress: gasless.token_address,
    owner: me,
    spender: gasless.relay_address,
  };
  expect(await readTronSwapGaslessAllowance(question)).toBe(0n);
});
