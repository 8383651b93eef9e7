import { i18n } from "@/i18n/i18n";
import type { SessionRequest } from "../kit/events";
import { parseRequest } from "../request/parseRequest";
import { maxFeeOf } from "../request/transaction";
import { describeRequest, rowsOf } from "./requestRows";

const TOKEN = "0xdAC17F958D2ee523a2206206994597C13D831ec7";
const PARTY = "0x5555555555555555555555555555555555555555";
const word = (value: bigint | string) => BigInt(value).toString(16).padStart(64, "0");

const card = (transaction: object, decimals?: number) => {
  const request = { method: "eth_sendTransaction", params: [transaction] };
  const event = { id: 1, topic: "t", params: { request, chainId: "eip155:1" } } as SessionRequest;
  const parsed = parseRequest(event, () => false);
  const maxFee = parsed.kind === "transaction" ? maxFeeOf(parsed.terms) : undefined;
  const rowContext = { t: i18n.t, chainId: 1, decimals, maxFee };
  const rows = rowsOf(parsed, rowContext).map(({ label, value }) => `${label}: ${value}`);
  return [describeRequest(parsed, rowContext), ...rows];
};
const transfer = { to: TOKEN, data: `0xa9059cbb${word(PARTY)}${word(2_500_000n)}` };
const approval = (amount: bigint) => ({
  to: TOKEN,
  data: `0x095ea7b3${word(PARTY)}${word(amount)}`,
});

test("a token transfer is shown with the token's decimals, or in base units until they're known", () => {
  expect(card(transfer, 6)).toEqual([
    "Send 2.5 tokens to 0x5555...5555",
    `Recipient: ${PARTY}`,
    "Amount: 2.5",
    `Contract: ${TOKEN}`,
  ]);
  expect(card(transfer)).toEqual([
    "Send ? tokens to 0x5555...5555",
    `Recipient: ${PARTY}`,
    "Amount: 2500000 (in base units)",
    `Contract: ${TOKEN}`,
  ]);
});

test("an approval shows the spender's full address and the amount", () => {
  const spender = `May spend your tokens: ${PARTY}`;
  const whole = (amount: bigint) => card(approval(amount), 18).slice(1, 3);
  expect(whole(10n ** 18n)).toEqual([spender, "Amount: 1"]);
  expect(whole(2n ** 255n)).toEqual([spender, "Amount: Unlimited"]);
});

test("a contract call shows the coins sent with it, and the fee that the DApp has set", () => {
  const call = { to: PARTY, data: "0x12345678", value: "0x16345785d8a0000" };
  expect(card({ ...call, maxFeePerGas: 30_000_000_000, gas: "100000" })).toEqual([
    "Interact with a smart contract",
    `Contract: ${PARTY}`,
    "Coins you'll send: 0.1 ETH",
    "Gas price: 30 Gwei",
    "Maximum fee: 0.003 ETH",
    "Call data: 0x12345678",
  ]);
  expect(card({ to: PARTY, value: 5n.toString() })).toEqual([
    "Send 0.000000000000000005 to 0x5555...5555",
    `Recipient: ${PARTY}`,
    "Amount: 0.000000000000000005 ETH",
  ]);
  expect(card({ data: "0x6000" })).toEqual([
    "Interact with a smart contract",
    "Contract: A new contract",
    "Call data: 0x6000",
  ]);
});
