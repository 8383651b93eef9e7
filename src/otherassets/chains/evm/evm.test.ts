import { privateKeyToAddress } from "viem/accounts";
import { getConfiguration } from "@/app/base/config/serverConfigClient";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { localNetwork } from "../../../../tools/test/localNetwork";
import {
  getBnbBalance,
  getERC20TokenBalance,
  getERC20TransferFeeWei,
  getEthBalance,
  getEVMEstimateGas,
  getEVMGasPrice,
  getEVMPendingNonce,
  getEVMTransactionReceipt,
  isEvmTxKnown,
} from "./evmReads";
import {
  broadcastSignedEvmTransfer,
  sendErc20Transaction,
  signErc20Transfer,
  signEVMTransfer,
} from "./evmTransfers";

const network = localNetwork();
const privateKey = "11".repeat(32);
const me = privateKeyToAddress(`0x${privateKey}`);
const friend = privateKeyToAddress(`0x${"22".repeat(32)}`);
const ETHER = 10n ** 18n;

const loadConfig = async (networkMode: string) =>
  useServerConfigStore
    .getState()
    .setServerConfig(await getConfiguration({ networkMode, usePreviewData: false }));

beforeEach(async () => {
  for (const name of ["main", "test"] as const) {
    network.mainChain.change({ network: name, welcomeCoins: false });
  }
  await loadConfig("MAIN_NET");
});

test("a coin transfer whose answer is lost is sent again as the same bytes and paid once", async () => {
  await network.evmNodes.pay({ to: me, amount: String(ETHER) });
  expect(await getEthBalance("MAIN_NET", me)).toEqual({ address: me, balance: ETHER });

  const amount = ETHER / 4n;
  const about = { network: "ethereum", to: friend } as const;
  const quote = await getEVMGasPrice("MAIN_NET", "ethereum");
  const { gasWei } = await getEVMEstimateGas("MAIN_NET", { ...about, from: me, value: amount });
  const nonce = await getEVMPendingNonce("MAIN_NET", { network: "ethereum", address: me });
  const signed = await signEVMTransfer("MAIN_NET", {
    ...{ ...about, ...quote, privateKey, amount, nonce, estimatedGas: gasWei },
  });

  network.next({ method: "eth_sendRawTransaction", drop: true });
  const broadcast = () =>
    broadcastSignedEvmTransfer("MAIN_NET", { network: "ethereum", serialized: signed.serialized });
  await expect(broadcast()).rejects.toThrow("Network Error");
  await expect(broadcast()).rejects.toThrow(/nonce too low/i);
  expect(await isEvmTxKnown("MAIN_NET", { network: "ethereum", hash: signed.hash })).toBe(true);
  expect((await getEthBalance("MAIN_NET", friend)).balance).toBe(amount);

  const receipt = await getEVMTransactionReceipt("MAIN_NET", {
    network: "ethereum",
    hash: signed.hash,
  });
  expect(receipt.status).toBe("success");
  const fee = receipt.gasUsed * receipt.effectiveGasPrice;
  expect((await getEthBalance("MAIN_NET", me)).balance).toBe(ETHER - amount - fee);
});
