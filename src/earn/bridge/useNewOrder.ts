import { addressRegexOf } from "@/base/addresses/recipient";
import { bn, floor } from "@/base/amounts/decimal";
import { isAddedNetwork } from "@/base/config/networkModes";
import { toast } from "@/base/toast/toast";
import { useCurrentStatus } from "@/chain/accounts/currentStatus";
import { getDefaultGasFee } from "@/chain/payment/feeRules";
import { useTranslation } from "@/i18n/useTranslation";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { getBridgeV2Addresses } from "../contracts/addresses";
import { useTokenBalance } from "../wallet/useTokenBalance";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { availableKelv, type BridgeFields, checkAmount } from "./newOrder";
import type { BridgeOrderRecord } from "./order";
import { bridgedNetwork } from "./treasury";
import type { useBridgeHistory } from "./useBridgeHistory";
import { useTreasuryAddress } from "./useTreasuryAddress";
import type { VexaBridge } from "./useVexaBridgeV2";

type Options = {
  bridge: VexaBridge;
  addOrder: ReturnType<typeof useBridgeHistory>["addOrder"];
  onCreated: (order: BridgeOrderRecord) => void;
};

/** Checks the form's fields and creates an order from them. Nothing is deposited yet. */
export function useNewOrder(fields: BridgeFields, { bridge, addOrder, onCreated }: Options) {
  const { t } = useTranslation("tradeAndEarn");
  const confirm = useConfirm();
  const kelvAccount = useCurrentAccount();
  const { address, networkMode, isConnected } = useVexaWallet();
  const { direction, destination } = fields;
  const isKelv = direction === "KELV_TO_WKELV";
  const fee: string = getDefaultGasFee(kelvAccount);
  const available = availableKelv(useCurrentStatus().data, fee);
  const { balanceFloored: wkelvBalance } = useTokenBalance({
    address: getBridgeV2Addresses(networkMode).wkelvToken,
    name: "Wrapped KELV",
    symbol: "WKELV",
    decimals: 18,
  });
  const treasury = useTreasuryAddress(networkMode);
  const checkedAmount = checkAmount(fields, { available, fee });
  const { amount } = checkedAmount;
  const eta = t(checkedAmount.isLarge ? "bridge.v2.etaLarge" : "bridge.v2.etaNormal");

  const showError = (text1: string, text2?: string) =>
    toast.show({ type: "error", position: "bottom", text1, text2 });
  const confirmOrder = (message: string) =>
    confirm({
      title: t("bridge.v2.confirmOrderTitle"),
      message,
      cancelText: t("common:cancel"),
      confirmText: t("common:confirm"),
    });

  const createFromKelv = async () => {
    const from = kelvAccount?.shortAddress;
    if (!from) return showError(t("bridge.v2.noKelvAccount"));
    if (!address) return showError(t("bridge.v2.noVexaWallet"));
    const { treasuryAddress: depositAddress, error, refetch } = treasury;
    if (!depositAddress) {
      showError(error ?? t("bridge.v2.addressUnavailableRetry"));
      void refetch();
      return undefined;
    }
    if (!(await confirmOrder(t("bridge.v2.kelvConfirmMsg", { amount, gasFee: fee, eta }))))
      return undefined;
    const orderId = `kelv-${Date.now()}`;
    const order = addOrder({ orderId, direction, amount, depositAddress, norvaneAddress: from });
    if (order) onCreated(order);
    return undefined;
  };
  const createFromWkelv = async () => {
    const norvaneAddress = destination.trim();
    if (!norvaneAddress) return;
    if (!addressRegexOf(bridgedNetwork(networkMode)).test(norvaneAddress)) {
      showError(t("bridge.v2.invalidNorvaneAddress"), t("bridge.v2.checkAddressFormat"));
      return;
    }
    if (!(await confirmOrder(t("bridge.v2.wkelvConfirmMsg", { amount, eta })))) return;
    const result = await bridge.createWKELVtoKELVOrder(amount, norvaneAddress);
    if (result.kind === "done") onCreated(result.value);
  };

  return {
    ...checkedAmount,
    fee,
    eta,
    available,
    wkelvBalance,
    /** The amount that "Max" fills in. */
    most: isKelv ? bn(floor(available, 6)).toFixed() : wkelvBalance,
    canCreate:
      isConnected &&
      checkedAmount.mayOrder &&
      !(isKelv && (treasury.isLoading || isAddedNetwork(networkMode))),
    create: isKelv ? createFromKelv : createFromWkelv,
  };
}
