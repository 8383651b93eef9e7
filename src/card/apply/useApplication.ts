import { BigNumber } from "bignumber.js";
import { useRef, useState } from "react";
import { bn } from "@/base/amounts/decimal";
import { queryClient } from "@/base/query/queryClient";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { useTranslation } from "@/i18n/useTranslation";
import { systemAlert } from "@/platform/systemAlert";
import { isDAZAccount } from "@/user/accounts/account";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import type { CardAccount } from "../account/useCardAccount";
import { BREL_APPLY_PENDING, type BrelApplyIntent } from "../client/answers";
import {
  brelApplyCard,
  brelCreateApplyIntent,
  brelDezivuSettings,
  brelListApplyIntents,
  brelTevauSettings,
  type BrelBilling,
} from "../client/cardCalls";
import { useBrelCardBaseURL, withDetail } from "../client/cardClient";
import { BREL_CARD, refreshBrel, useBrelQuery } from "../client/cardQueries";
import { useToviIdentifier } from "../client/useToviIdentifier";
import { isUndecided, withKeptKey } from "../funding/keptKeys";
import { useFundingWay } from "../funding/useFundingWay";
import { canReceiveTovi } from "../withdraw/withdrawal";
import { applicationAmounts } from "./applicationAmounts";
import { applyStage, useApplyFunding } from "./useApplyFunding";
import { applyIntentsKey, useApplyIntents } from "./useApplyIntents";

/** Asking for a card: what it costs, whether it was paid, and the request itself, made once. */
export function useApplication(account: CardAccount, isFocused: boolean) {
  const { t } = useTranslation("card");
  const { email, issuer, isOut, isChecked, credentialed } = account;
  const baseUrl = useBrelCardBaseURL();
  const payer = useCurrentAccount();
  const identifier = useToviIdentifier(credentialed);

  const issuerSettings = useBrelQuery({
    key: ["providerSettings", issuer, email, baseUrl],
    read: issuer === "dezivu" ? brelDezivuSettings : brelTevauSettings,
    enabled: !isOut && account.me.data !== undefined && isChecked,
    isActive: isFocused,
  });
  const price =
    issuer === "dezivu"
      ? issuerSettings.data?.create_deposit_usd
      : issuerSettings.data?.create_fee_usd;
  const isPaid = bn(price).gt(0);
  const isAsking = !isOut && isPaid && isChecked;
  const intents = useApplyIntents({ enabled: isAsking, isActive: isFocused });
  const intent = intents.data?.[0];
  const token = useNVTDetail(identifier, isFocused && isAsking).data ?? undefined;
  const funding = useApplyFunding({ intent, identifier, isFocused });
  const openSummary = useFundingWay(identifier, token);

  const [typed, setTyped] = useState<string>();
  const amountsFor = (input: string) =>
    applicationAmounts({
      issuer,
      settings: account.settings.data,
      issuerSettings: issuerSettings.data,
      intent,
      token,
      input,
    });
  // Until the user has typed, the field says what the open request was made for.
  const depositInput = typed ?? amountsFor("").intentDeposit ?? "";
  const amounts = amountsFor(depositInput);

  const [isApplying, setIsApplying] = useState(false);
  const isInFlight = useRef(false);
  const alertWith = (title: string, message: string) => systemAlert.show({ title, message });
  const fail = (failure: unknown) => {
    const text = withDetail(t("apply.errApply"), failure);
    alertWith(t("common:failed"), text);
    return text;
  };
  /** One application at a time, whichever way it goes. */
  const once = async <T>(run: () => Promise<T>): Promise<T | undefined> => {
    if (isInFlight.current) return undefined;
    isInFlight.current = true;
    setIsApplying(true);
    try {
      return await run();
    } finally {
      isInFlight.current = false;
      setIsApplying(false);
    }
  };

  /** For a card that costs nothing. Gives the text of a failure. */
  const applyDirectly = (billing?: BrelBilling) =>
    once(async () => {
      try {
        await withKeptKey("/visa/cards", { ...billing }, (key) =>
          brelApplyCard({ idempotency_key: key, ...billing }),
        );
      } catch (failure) {
        // What was carried out without a word shows then.
        if (isUndecided(failure)) void refreshBrel();
        return fail(failure);
      }
      await refreshBrel("cards");
      return undefined;
    });

  /** Why the user must not pay now, as an alert; false when he may. */
  const isHeldBack = (
    open: BrelApplyIntent | undefined,
    state = funding.judgeNow(open?.id ?? ""),
  ) => {
    const stage = applyStage(open, state);
    if (stage === "processing") {
      alertWith(t("apply.processingTitle"), t("apply.processingBody"));
    } else if (stage !== "sent") {
      return false;
    } else if (state.isOpen) {
      const title = t("wallet:send.transactionStillUnderProcessing");
      alertWith(title, t("wallet:paymentSend.broadcastUnknown"));
    } else {
      const isConfirmed = state.state === "confirmed";
      alertWith(
        t("apply.sentTitle"),
        t(isConfirmed ? "apply.sentConfirmedBody" : "apply.sentBody"),
      );
    }
    return true;
  };

  const readIntents = async () => {
    const open = await brelListApplyIntents([BREL_APPLY_PENDING]);
    queryClient.setQueryData([BREL_CARD, ...applyIntentsKey(email, baseUrl)], open);
    return open;
  };

  /** For a card that is paid by a deposit. */
  const applyWithDeposit = async (billing?: BrelBilling) => {
    if (isInFlight.current) return;
    const { applyBlocked, depositError, depositMinTovi, toviSymbol: symbol } = amounts;
    if (applyBlocked || depositError) {
      const key = depositError ?? "card:apply.errDepositRequired";
      return alertWith(t("common:failed"), t(key, { amount: depositMinTovi, symbol }));
    }
    if (isHeldBack(intent)) return;
    const refundAddress = (payer && isDAZAccount(payer) && payer.shortAddress) || "";
    if (!canReceiveTovi(refundAddress)) {
      return alertWith(t("apply.title"), t("apply.errRefundAddress"));
    }
    await once(async () => {
      try {
        // The list in view may be old: the deposit may have arrived, or its card have been made.
        const open = await readIntents();
        if (isHeldBack(open[0])) return;
        if (intent && !open.some(({ id }) => id === intent.id)) return void refreshBrel("cards");

        const least = issuerSettings.data?.create_deposit_usd;
        const asked = bn(intent?.deposit_usd).gt(bn(least)) ? intent?.deposit_usd : undefined;
        const depositUsd = issuer === "dezivu" ? (amounts.chosenDepositUsd ?? asked) : undefined;
        const made = await brelCreateApplyIntent(refundAddress, billing, depositUsd);
        void refreshBrel("applyIntents");
        const subUnits = bn(made.required_tovi)
          .times(token?.unitScale ?? 1)
          .integerValue(BigNumber.ROUND_CEIL)
          .toFixed();
        const recipientNickname = t("entry");
        if (!openSummary({ intent: made, of: "apply", subUnits, recipientNickname })) {
          alertWith(t("apply.title"), t("apply.errIntentSend"));
        }
      } catch (failure) {
        fail(failure);
      }
    });
  };

  return {
    identifier,
    isPaid,
    /** What the panel needs to know before it may say anything. */
    needs: [account.settings, issuerSettings, ...(isPaid ? [intents] : [])],
    intents,
    intent,
    funding,
    token,
    amounts,
    depositInput,
    setDepositInput: setTyped,
    isApplying,
    applyDirectly,
    applyWithDeposit,
  };
}
