// Payments through the local network's nodes.
import { QueryClientProvider } from "@tanstack/react-query";
import { renderHook } from "@testing-library/react";
import { queryClient } from "@/base/query/queryClient";
import { friend, sender } from "../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { getContractAddressByAssetId } from "../assets/tokenContracts";
import { getERC20TokenBalance } from "../chains/evm/evmReads";
import { getGaslessTransactionSupported } from "../chains/evm/gaslessRelay";
import { otherAssetsSection } from "../endpoints/urls";
import { useUnsettledTransferStore } from "../kept/useUnsettledTransferStore";
import { useSendErc20GaslessTransaction, useSendErc20Transaction } from "./sendingQueries";

const network = localNetwork();
const privateKey = "11".repeat(32);
const AMOUNT = 2_000_000n;

/** Unmounts the component immediately, since payments must not depend on it. */
function hook<T>(use: () => T): T {
  const { result, unmount } = renderHook(use, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
    ),
  });
  unmount();
  return result.current;
}

const token = () => getContractAddressByAssetId("MAIN_NET", "usdc-erc20", otherAssetsSection())!;
const received = async () =>
  (await getERC20TokenBalance("MAIN_NET", "ethereum", friend, token())).balance;

beforeEach(async () => {
  await loadMainNetConfig();
  network.evmNodes.change({ welcomeCoins: false });
  await network.evmNodes.pay({ to: sender, amount: String(10n ** 18n) });
  await network.evmNodes.pay({ to: sender, amount: "9000000", token: "USDC" });
  useUnsettledTransferStore.setState({ transfers: {} });
});
afterEach(() => jest.restoreAllMocks());

test("a token deposit whose response is lost is paid only once, and can be retried without the private key", async () => {
  const { mutateAsync: send } = hook(useSendErc20Transaction);
  const order = { network: "ethereum", address: sender, key: "swap 1", isOrder: true } as const;
  const variables = {
    privateKey,
    to: friend,
    amount: AMOUNT,
    estimatedGas: 60_000n,
    contractAddress: token(),
  };
  network.next({ method: "eth_sendRawTransaction", drop: true });
  await expect(send({ ...order, variables })).rejects.toMatchObject({
    outcome: { kind: "unknown" },
  });
  const { hash } = await send(order);
  expect(await send({ ...order, variables })).toMatchObject({ hash });
  expect(await received()).toBe(AMOUNT);
});

test("a payment through the relay doesn't fail if its records can't be written afterward", async () => {
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  const { mutateAsync: send } = hook(useSendErc20GaslessTransaction);
  const about = { network: "ethereum", contractAddress: token(), userAddress: sender } as const;
  const support = await getGaslessTransactionSupported("MAIN_NET", about);
  const fee = BigInt(support.flatFee!);
  const answer = await send({
    network: "ethereum",
    privateKey,
    account: sender,
    relayContractAddress: support.relayContractAddress!,
    to: friend,
    amount: AMOUNT + fee,
    fee,
    tokenContractAddress: token(),
    supportsPermit: true,
    onPaid: () => {
      throw new Error("disk full");
    },
  });
  expect(answer.hash).toMatch(/^0x/);
  expect(await received()).toBe(AMOUNT);
});
