// The extra checks for QR orders in TOVI: the chosen fee must still apply, and the balances must cover the payment.
// Both use current data, not what the screen shows.
import { toCoins, toSubUnits } from "@/base/amounts/kelv";
import { DIVIDE_AMOUNT, PrivacyLevel } from "@/base/config/constants";
import type { ServerConfig } from "@/base/config/serverConfig";
import { i18n } from "@/i18n/i18n";
import { getDAZUserStatus } from "@/chain/node/dazAccount";
import type { PaymentTerms } from "@/chain/payment/confirm/plugin";
import { getDefaultGasFee } from "@/chain/payment/feeRules";
import { isPendingChangeShortfall } from "@/chain/payment/shortfall";
import { shortfallText, tokenShortfall } from "@/chain/payment/shortfallText";
import { getNVTView, type NvtItem } from "@/chain/tokens/tokenClient";
import { getToviBalanceError } from "@/chain/tokens/toviBalance";
import { getToviNvtGasBalanceError } from "@/chain/tokens/toviPaymentRules";
import { getDAZAccountPrivacyLevel } from "@/base/addresses/addresses";
import { isDAZAccount, type DAZAccount } from "@/user/accounts/account";
import { currentAccount } from "@/user/accounts/useUserStore";
import { OrderError, orderError } from "../orderError";
import { configurationOf } from "./context";
import type { PcQrAsset } from "./payment";
import type { PcQrFeeSelection, PcQrPaymentRecord } from "./record";
import { tracePcQrPayment } from "./trace";

/**
 * These reasons go only into the trace. The user gets the same "changed" error for each of them.
 */
type Reason =
  | "flow_inactive"
  | "account_changed"
  | "configuration_unavailable"
  | "nvt_disabled"
  | "gasless_fee_changed"
  | "kelv_fee_changed"
  | "validation_guard";

export function toviAsset({ context, snapshot }: PcQrPaymentRecord): PcQrAsset {
  const { identifier = "", unitScale } = snapshot.quote;
  // Typed as never, so it can stand in a ternary or after `??` and the other branch keeps its
  // narrowed type.
  const throwChanged = (reason: Reason): never => {
    const { sessionId, orderId } = snapshot;
    tracePcQrPayment("tovi_guard_failed", { sessionId, orderId, reason });
    throw orderError("changed");
  };

  // Reads the account afresh on each call, because the user can switch accounts while a request is
  // pending. The address must be the one in the order's context, and the account must be at the
  // pseudonym level, which is also the level the balances are read for.
  const requirePayer = (): DAZAccount => {
    const account = currentAccount();
    const isPayer =
      account &&
      isDAZAccount(account) &&
      account.shortAddress === context.accountAddress &&
      getDAZAccountPrivacyLevel(account) === PrivacyLevel.pseudonym;
    return isPayer ? account : throwChanged("account_changed");
  };
  const requireConfiguration = (): ServerConfig => {
    const config = configurationOf(context) ?? throwChanged("configuration_unavailable");
    return config.isNVTEnabled ? config : throwChanged("nvt_disabled");
  };

  // Turns the fee shown to the user into the one to record, after checking it against current
  // rules. The payer and configuration are checked first, even for a KELV fee. A difference in
  // either direction is refused, so a fee that has dropped fails too.
  const feeOf = ({ fee }: PaymentTerms): PcQrFeeSelection => {
    const payer = requirePayer();
    const config = requireConfiguration();
    // Has to come before `fee.isInToken`, since an unknown fee is a plain string without that
    // field.
    if (fee === "unknown") return throwChanged("validation_guard");
    if (fee.isInToken) {
      const offer = config.nvtConfig?.find((entry) => entry.identifier === identifier);
      // The amounts are compared as text. With a fixedFee of 5, only "5" matches; without a
      // fixedFee, only "0" does. A token that has no entry in the configuration isn't offered at
      // all.
      const isOffered =
        offer?.isGaslessTriggerVisible && String(offer.fixedFee ?? 0) === fee.subUnits;
      if (!isOffered) throwChanged("gasless_fee_changed");
      return { asset: "TOVI", amountRaw: fee.subUnits, unitScale };
    }
    if (toSubUnits(getDefaultGasFee(payer)) !== fee.subUnits) throwChanged("kelv_fee_changed");
    return { asset: "KELV", amountRaw: fee.subUnits, unitScale: String(DIVIDE_AMOUNT) };
  };

  // Replaces whatever the call rejected with by one message. A `requirePayer()` inside the
  // argument runs before this function is entered, so its "changed" error isn't replaced.
  const withBalanceError = <T>(call: Promise<T>): Promise<T> =>
    call.catch(() => {
      throw new OrderError("wallet:paymentSend.balanceUnavailable");
    });
  const ownerOf = ({ detectorRootKey }: DAZAccount) => ({
    detectorRootKey,
    privacyLevel: PrivacyLevel.pseudonym,
  });

  const readItem = async (): Promise<NvtItem & { symbol: string }> => {
    const token = await withBalanceError(
      getNVTView({ ...ownerOf(requirePayer()), identifier }, context.networkMode),
    );
    // The account may have changed during the request, and the balance would then belong to the
    // previous one.
    requirePayer();
    const { symbol } = token ?? {};
    // The symbol may differ in case, but the identifier and scale must equal the quote's exactly,
    // as amounts in sub-units mean something else under another scale.
    const isMeant =
      token?.identifier === identifier &&
      symbol?.toUpperCase() === "TOVI" &&
      token.unitScale === unitScale;
    return isMeant ? { ...token, symbol } : throwChanged("validation_guard");
  };

  // Resolves without a value if the balances suffice. A fee in TOVI comes out of the same balance
  // as the payment, while a fee in KELV needs a second balance, which is fetched only in that
  // case.
  const checkBalance = async ({ amount }: PaymentTerms, fee: PcQrFeeSelection) => {
    const token = await readItem();
    const { symbol, txMaxSpendable: spendable } = token;
    const status =
      fee.asset === "KELV"
        ? await withBalanceError(getDAZUserStatus(ownerOf(requirePayer()), context.networkMode))
        : undefined;
    const problem =
      fee.asset === "TOVI"
        ? getToviNvtGasBalanceError(amount, spendable, fee.amountRaw)
        : getToviBalanceError(amount, token, status?.txMaxSpendable, toCoins(fee.amountRaw));

    if (problem === "insufficient") {
      // With an amount of "250" and a TOVI fee of "5", the shortfall is worked out from "255";
      // with a KELV fee, from "250". BigInt keeps large amounts exact.
      const extra = fee.asset === "TOVI" ? BigInt(fee.amountRaw) : 0n;
      const required = String(BigInt(amount) + extra);
      const text = tokenShortfall(i18n.t, token, required, { symbol, unitScale });
      throw text ? new Error(text) : new OrderError("wallet:send.insufficientBalance");
    }
    // The figures below need `status`, which exists only for a KELV fee. Without it, this problem
    // ends in the general error further down.
    if (problem === "insufficientGas" && status) {
      const figures = {
        required: fee.amountRaw,
        spendable: status.txMaxSpendable,
        available: status.availableBalance,
        total: status.totalBalance,
        pending: status.pendingBalance,
      };
      const unit = { symbol: "KELV", unitScale: DIVIDE_AMOUNT };
      // Only a shortfall caused by pending change gets a text with figures. Otherwise the plain
      // message about gas is used.
      const isWaiting = isPendingChangeShortfall(figures);
      const text = isWaiting ? shortfallText(i18n.t, figures, unit) : undefined;
      throw text ? new Error(text) : new OrderError("wallet:spendableBalance.gasInsufficient");
    }
    // Stops the payment on a result that wasn't handled above, instead of letting it pass as
    // sufficient.
    if (problem) throw new OrderError("wallet:paymentSend.balanceUnavailable");
  };

  return {
    unitScale: Number(unitScale),
    feeOf,
    // Gives the scale as a number, the form `TokenDetails` uses, although `readItem` compares it
    // in the quote's own form.
    readToken: async () => {
      const { symbol } = await readItem();
      return { identifier, symbol, unitScale: Number(unitScale) };
    },
    checkBalance,
  };
}
