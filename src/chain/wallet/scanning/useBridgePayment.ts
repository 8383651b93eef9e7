/*
 * Checks a scanned bridge memo against the current account and network, then prepares the payment
 * summary. The returned function first runs the checks that need neither the user nor the network,
 * then asks about a Vexa address that is missing or differs, and only then loads the balance. Each
 * failed check ends the run with its own reason and a translated title. Nothing is sent here: the
 * result is either parameters for the summary or an explanation.
 */
import { shortenAddress } from "@/base/addresses/addresses";
import { addressRegexOf } from "@/base/addresses/recipient";
import { withTimeout } from "@/base/async/withTimeout";
import { API_TIMEOUT, DIVIDE_AMOUNT } from "@/base/config/constants";
import { isAddedNetwork } from "@/base/config/networkModes";
import { useTranslation } from "@/i18n/useTranslation";
import { reachability } from "@/platform/reachability";
import { useConfirm } from "@/ui/confirm/useConfirm";
import { useIsLegacy } from "@/user/accounts/useIsLegacy";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useVexaAccount } from "@/user/layer2/useVexaStore";
import { useCurrentStatus, type CurrentStatus } from "../../accounts/currentStatus";
import type { TransactionSummaryParams } from "../../payment/confirm/paymentSummary";
import { getDefaultGasFee } from "../../payment/feeRules";
import { shortfallText } from "../../payment/shortfallText";
import {
  bridgeCost,
  bridgeInsufficientBalance,
  bridgeSenderMismatch,
  bridgeSummaryParams,
  bridgeVexaGate,
  buildKelvBridgeScanResult,
  hasValidAddresses,
  type BridgeVexaGate,
  type KelvBridgeMemo,
} from "./bridgeCode";

/** "wrongAccount": the current account can't pay the code. "unusable": no account can. */
type BridgeRejection = "wrongAccount" | "unusable" | "noBalance" | "tooLittle" | "noAmount";

/**
 * "declined" has no text because the user ended it by answering the question. The reason on
 * "rejected" lets the caller react to the cause without comparing translated titles.
 */
type BridgeOutcome =
  | { kind: "ready"; params: TransactionSummaryParams }
  | { kind: "declined" }
  | { kind: "rejected"; reason: BridgeRejection; title: string; message?: string };

/**
 * Turns the memo of a bridge code into the parameters for the payment's summary, or into the reason why it can't be
 * paid.
 */
export function useBridgePayment() {
  const { t } = useTranslation("wallet");
  const confirm = useConfirm();
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const isLegacy = useIsLegacy();
  // Stays undefined while the account has no Vexa account. bridgeVexaGate receives it as it is.
  const vexaAddress = useVexaAccount(account?.name)?.address;
  const { data, refetch } = useCurrentStatus();

  // Asks whether to go on although the Vexa address isn't linked or isn't the one that the code
  // requires. Both cases are warnings that the user may override, unlike the sender check, which
  // ends the payment.
  const isConfirmed = (gate: BridgeVexaGate): Promise<boolean> => {
    const requiredVexaAddress = shortenAddress(gate.requiredVexaAddress);
    const texts =
      gate.reason === "notLinked"
        ? {
            title: t("sendChooseAddressBook.bridgeVexaNotLinkedTitle"),
            message: t("sendChooseAddressBook.bridgeVexaNotLinkedMessage", { requiredVexaAddress }),
          }
        : {
            title: t("sendChooseAddressBook.bridgeVexaMismatchTitle"),
            message: t("sendChooseAddressBook.bridgeVexaMismatchMessage", {
              requiredVexaAddress,
              currentVexaAddress: shortenAddress(gate.currentVexaAddress),
            }),
          };
    return confirm({
      ...texts,
      cancelText: t("common:cancel"),
      confirmText: t("common:continue"),
      mustAnswer: true,
    });
  };

  /** Fetches the balance if it isn't loaded yet, so that an unknown balance isn't mistaken for one that's too low. */
  const currentStatus = async (): Promise<CurrentStatus | undefined> => {
    // Only a definite false counts as offline. While the connection state is still undetermined,
    // the fetch is attempted.
    if (data || reachability.isConnected() === false) return data;
    // Joins a fetch that is already running instead of cancelling and restarting it.
    const refetching = refetch({ cancelRefetch: false });
    // A timeout or failure becomes undefined, which the caller reports as an unstable network and
    // not as a low balance.
    const answer = await withTimeout(API_TIMEOUT, refetching, "No response").catch(() => undefined);
    return answer?.data;
  };

  return async (memo: KelvBridgeMemo): Promise<BridgeOutcome> => {
    // The bridges only serve the built-in networks, and an address on an added network looks just like a mainnet
    // address.
    if (isAddedNetwork(networkMode)) {
      const title = t("sendChooseAddressBook.bridgeUnsupported");
      const message = t("own:addedNetwork.bridge", { network: networkMode });
      return { kind: "rejected", reason: "wrongAccount", title, message };
    }
    if (isLegacy) {
      const title = t("vexa:legacyUnsupported.title");
      const message = t("vexa:legacyUnsupported.message");
      return { kind: "rejected", reason: "wrongAccount", title, message };
    }
    // Comes before the validity check, so a code meant for another sender is reported as such even
    // if its other contents are unusable.
    if (bridgeSenderMismatch(memo, account?.shortAddress)) {
      return {
        kind: "rejected",
        reason: "wrongAccount",
        title: t("sendChooseAddressBook.bridgeInvalidSenderTitle"),
        message: t("sendChooseAddressBook.bridgeInvalidSenderMessage", {
          currentAddress: shortenAddress(account?.shortAddress),
          requiredAddress: shortenAddress(memo.from),
        }),
      };
    }
    // The accepted address format depends on the network mode, so a memo can be valid on one
    // network and unusable on another.
    const isValid = hasValidAddresses(memo, addressRegexOf(networkMode));
    // Failed validation and a memo that can't be converted both leave a falsy value here, and
    // share one rejection.
    const scanned = isValid && buildKelvBridgeScanResult(memo);
    if (!scanned) {
      const title = t("sendChooseAddressBook.bridgeUnsupported");
      return { kind: "rejected", reason: "unusable", title };
    }
    // Asked only once the code has proved usable, so that nobody confirms a payment that would be
    // refused for its contents anyway.
    const gate = bridgeVexaGate(memo, vexaAddress);
    if (gate && !(await isConfirmed(gate))) return { kind: "declined" };

    const status = await currentStatus();
    if (!status) {
      return { kind: "rejected", reason: "noBalance", title: t("common:networkUnstable") };
    }
    const fee = getDefaultGasFee(account);
    // The fallback applies only when the node reports no maximum. A reported maximum of zero is
    // kept and isn't replaced by the available balance.
    const spendable = status.txMaxSpendable ?? status.availableBalance;
    // The fee counts too: an amount equal to the whole spendable balance leaves nothing to pay it
    // with.
    if (bridgeInsufficientBalance(scanned.amount, fee, spendable)) {
      // Input for the explanation of the shortfall. Balances that the node left out count as "0"
      // here, while spendable is passed on as it was compared.
      const figures = {
        required: bridgeCost(scanned.amount, fee),
        spendable,
        available: status.availableBalance ?? "0",
        total: status.totalBalance ?? "0",
        pending: status.pendingBalance ?? "0",
      };
      const unit = { symbol: "KELV", unitScale: DIVIDE_AMOUNT };
      // When the figures yield no specific explanation, the general message is used, so the
      // rejection always has a title.
      const title = shortfallText(t, figures, unit) ?? t("send.insufficientBalance");
      return { kind: "rejected", reason: "tooLittle", title };
    }
    // Yields nothing if no summary can be made from the scanned amount, which then becomes the
    // "noAmount" rejection below.
    const params = bridgeSummaryParams(scanned, fee);
    if (params) return { kind: "ready", params };
    const title = t("sendChooseAddressBook.bridgeInvalidPayload");
    return { kind: "rejected", reason: "noAmount", title };
  };
}
