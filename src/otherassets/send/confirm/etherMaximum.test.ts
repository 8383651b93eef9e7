import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { friend, sender } from "../../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { chainModuleOf } from "../../chainModules";
import { getEthBalance } from "../../chains/evm/evmReads";
import { useUnsettledTransferStore } from "../../kept/useUnsettledTransferStore";
import type { PlannedTransfer } from "../../transfers/plannedTransfer";
import { balanceProblem } from "../balanceProblem";
import { payableAmount } from "../payableAmount";
import { sendDirectly } from "./sendDirectly";

const network = localNetwork();
const GWEI = 10n ** 9n;
const eth = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(({ id }) => id === "eth")!;
const balanceOf = async (address: string) => (await getEthBalance("MAIN_NET", address)).balance;

beforeEach(async () => {
  await loadMainNetConfig();
  network.evmNodes.change({ welcomeCoins: false });
  useUnsettledTransferStore.setState({ transfers: {} });
});

test("the maximum amount of ETH can still be sent after the gas price has risen", async () => {
  await network.evmNodes.pay({ to: sender, amount: String(10n ** 18n) });
  const balance = await balanceOf(sender);
  const { readFee } = await chainModuleOf("ethereum").transfers();
  const transfer = { networkMode: "MAIN_NET", asset: eth, from: sender, to: friend, amount: 1n };
  const terms = { isNative: true, isGasless: false, balance, nativeBalance: balance };
  const { reservedFee: fee } = await readFee(transfer);
  const amount = payableAmount({ ...terms, amount: 0n, fee }).most;

  await network.evmNodes.changeFees({ baseFee: String((3n * GWEI) / 2n) });
  const all: PlannedTransfer = { ...transfer, amount };
  const shown = await readFee(all);
  const { minFee } = shown;
  const present = payableAmount({ ...terms, amount, fee: shown.reservedFee, minFee });
  expect(present).toMatchObject({ isGasShort: false, isTooMuch: false });
  const end = await sendDirectly({
    params: {
      network: "ethereum",
      assetId: "eth",
      assetSymbol: "ETH",
      address: friend,
      amount: "1",
      decimals: 18,
    },
    transfer: all,
    privateKey: "11".repeat(32),
    shown,
    problem: () =>
      balanceProblem({
        asset: eth,
        nativeSymbol: "ETH",
        decimals: 18,
        amount,
        balance,
        nativeBalance: balance,
        coinFee: minFee!,
        tokenFee: 0n,
        isGasless: false,
      }),
    coinBalance: balance,
    onStage: () => undefined,
    onFee: () => undefined,
    record: () => undefined,
  });
  expect(end).toMatchObject({ kind: "sent" });
  expect(await balanceOf(friend)).toBe(amount);
});

test("an amount above the balance doesn't change the fee, and without an estimate, there's enough gas for any recipient", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  await network.evmNodes.pay({ to: sender, amount: String(10n ** 18n) });
  const { readFee } = await chainModuleOf("ethereum").transfers();
  const transfer = { networkMode: "MAIN_NET", asset: eth, from: sender, to: friend, amount: 1n };
  const { gas } = await readFee(transfer);
  expect(await readFee({ ...transfer, amount: 10n ** 19n })).toMatchObject({ gas });
  const rpcError = { code: -32000, message: "execution reverted" };
  network.next({ method: "eth_estimateGas", rpcError, times: 2 });
  expect(await readFee(transfer)).toMatchObject({ gas: { estimatedGas: 204_600n } });
  // If the node doesn't respond, the user can try again.
  network.next({ method: "eth_estimateGas", status: 503 });
  await expect(readFee(transfer)).rejects.toThrow("Answered with status 503");
});
