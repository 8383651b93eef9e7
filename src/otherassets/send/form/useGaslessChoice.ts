import { useFocusEffect, useIsFocused } from "@react-navigation/native";
import { useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { createToastCloser } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { parseBaseUnits } from "../../assets/units";
import {
  resolveTransferGaslessSendPath,
  transferGaslessFeeRaw,
} from "../../relays/transfer/transferPath";
import { showToast, STICKY } from "../showToast";
import type { RelayRecords } from "./useRelayRecords";
import type { TransferDraft } from "./useTransferDraft";

/** What is to be sent, and the wallet that pays for it. */
type Payment = Pick<
  TransferDraft,
  | "name"
  | "networkMode"
  | "network"
  | "asset"
  | "native"
  | "sender"
  | "amountUnits"
  | "nativeBalance"
>;

function isAvailable({ relayAsset, isTronUsdt, tronState, support }: RelayRecords): boolean {
  if (relayAsset) return true;
  if (isTronUsdt) return tronState !== undefined;
  return (
    !!support?.supported && (!!support.supportsPermit || parseBaseUnits(support.allowance) > 0n)
  );
}

/** Whether the fee is paid in the token, by the user's choice or because he lacks the coin. */
export function useGaslessChoice(
  draft: Payment,
  records: RelayRecords,
  {
    fee,
    isFeeUnread = false,
  }: {
    /** What the coin has to cover, where that is known. */
    fee?: { reservedFee: bigint };
    /** It is taken for more than any wallet holds, since nobody has told it. */
    isFeeUnread?: boolean;
  },
) {
  const { t } = useTranslation("otherAssets");
  const isFocused = useIsFocused();
  const { name, networkMode, network, asset, native, sender, amountUnits } = draft;
  const { relayAsset, eligibility, isTronUsdt, tronState, support } = records;
  const place = JSON.stringify([name, networkMode, asset?.symbol, network, sender]);
  const [chosen, setChosen] = useState({ place, isOn: false, isByForce: false });
  const [toggles, setToggles] = useState(0);
  const shownNoticeKey = useRef<string>(undefined);
  const closeNotice = useRef<() => void>(undefined);

  const available = isAvailable(records);
  const reserved = fee?.reservedFee ?? 0n;
  const isForced = available && !!native && reserved > 0n && draft.nativeBalance < reserved;
  const wasOn = chosen.place === place && chosen.isOn;
  const isOn = available && (wasOn || isForced);
  // What was forced stays when it is forced no more, until the user turns it off.
  if (chosen.place !== place || chosen.isOn !== isOn) {
    setChosen({ place, isOn, isByForce: isForced && !wasOn });
  }

  const noticeKey = JSON.stringify([name, network, asset?.symbol]);
  // Until the relay has said that it will, the notice would cover the reason why nothing can be sent.
  const shouldShowNotice = isForced && chosen.isByForce && !records.isEligibilityPending;
  const showNotice = useEffectEvent((key: string) => {
    if (!isFocused || shownNoticeKey.current === key) return;
    shownNoticeKey.current = key;
    const text = t(isFeeUnread ? "own:feeUnread" : "send.feePaidInTokenNotice", {
      token: support?.token ?? relayAsset?.symbol ?? asset?.symbol,
      native: native?.symbol,
    });
    showToast("warning", text, STICKY);
    closeNotice.current = createToastCloser();
  });
  useEffect(() => {
    if (!shouldShowNotice) return undefined;
    showNotice(noticeKey);
    return () => closeNotice.current?.();
  }, [shouldShowNotice, noticeKey]);
  // Said once, it does not come back with the screen.
  useFocusEffect(useCallback(() => () => closeNotice.current?.(), []));

  const relayFee = transferGaslessFeeRaw(relayAsset);
  const path = resolveTransferGaslessSendPath({
    useGasless: isOn,
    transferAsset: relayAsset,
    eligibility,
    spendAmount: amountUnits + relayFee,
  });
  const feeInToken = () => {
    if (!isOn) return 0n;
    if (isTronUsdt && tronState?.flatFee) return parseBaseUnits(tronState.flatFee);
    return path === "first" || path === "subsequent" || relayFee > 0n
      ? relayFee
      : parseBaseUnits(support?.flatFee);
  };
  return {
    isAvailable: available,
    isOn,
    isForced,
    toggle: () => {
      setChosen({ place, isOn: !isOn, isByForce: false });
      setToggles((times) => times + 1);
    },
    /** How often the user has chosen by himself. */
    toggles,
    path,
    /** In the token's base units; 0 while the fee is paid in the coin. */
    fee: feeInToken(),
    isFeeReady: isTronUsdt
      ? !!tronState?.flatFee
      : relayAsset !== undefined || (!!support?.supported && !!support.flatFee),
    /** The relay takes no smaller amount. */
    minimum: isOn && !relayAsset ? parseBaseUnits(support?.minimumAmount) : 0n,
  };
}

export type GaslessChoice = ReturnType<typeof useGaslessChoice>;
