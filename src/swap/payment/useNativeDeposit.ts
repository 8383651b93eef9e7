/*
 * Pays a swap order's deposit as a Tron or EVM transfer and reduces whatever happens to a
 * `DepositEnd`. `pay` passes the order check and the transfer's builder to the mutation of the
 * chain concerned. If that rejects, `endOf` decides between "open" and "failed", and `textOf`
 * supplies wording for the user. The hook itself holds just the running flag and the fee, which
 * arrives through the `onFee` callback.
 */
import { useState } from "react";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { isCodeMissing } from "@/base/failures/isCodeMissing";
import { messageOf } from "@/base/failures/messageOf";
import { HttpFailure } from "@/base/http/httpFailure";
import { useTranslation } from "@/i18n/useTranslation";
import { classifyEvmError, EVM_ERROR_KEY } from "@/otherassets/chains/evm/evmErrors";
import {
  TransferNotSent,
  usePostTrc20Transaction,
  useSendErc20Transaction,
} from "@/otherassets/queries/sendingQueries";
import { TransferHeldUp, TransferNotSaved } from "@/otherassets/kept/keptTransfer";
import type { NativeDeposit } from "./nativeDeposit";
import { demandPayableOrder, DepositStopped } from "./payableOrder";

/** How one try has ended. */
export type DepositEnd =
  | { kind: "sent"; txHash?: string }
  /** It may be paid yet; the next try sends the same bytes. */
  | { kind: "open" }
  | {
      kind: "failed";
      text: string;
      /** Said as it is, without "submission failed" before it. */
      isWhole?: boolean;
      /**
       * False only if the stop came from a `DepositStopped` that is final.
       */
      mayRetry: boolean;
    };

/** Without it only what is kept already goes on. */
type Terms = Omit<NativeDeposit, "onFee"> | undefined;

/** A buy's deposit from the wallet's own pocket: signed, kept and broadcast at most once. */
export function useNativeDeposit() {
  const { t } = useTranslation();
  const erc20 = useSendErc20Transaction();
  const trc20 = usePostTrc20Transaction();
  /** As it was last signed for. */
  const [fee, setFee] = useState<bigint>();
  const [isRunning, setIsRunning] = useState(false);

  const textOf = (error: unknown, network: OtherAssetsNetwork): string => {
    if (error instanceof DepositStopped) return t(error.textKey, error.values);
    if (error instanceof TransferNotSaved || error instanceof TransferHeldUp) {
      return t(error.messageKey);
    }
    // Has to come before the chain's wording: `pay` loads code on demand, and a failed load would
    // otherwise be classified as an EVM error.
    if (isCodeMissing(error)) return t("common:networkUnstable");
    // What the library of these chains says is for developers.
    if (network !== "tron") return t(EVM_ERROR_KEY[classifyEvmError(error)]);
    return error instanceof HttpFailure ? t("common:networkUnstable") : messageOf(error);
  };

  const endOf = async (error: unknown, network: OtherAssetsNetwork): Promise<DepositEnd> => {
    // Without this wrapper there is no outcome to judge by, for example when loading
    // `./nativeDeposit` fails.
    if (!(error instanceof TransferNotSent)) {
      return { kind: "failed", text: textOf(error, network), mayRetry: true };
    }
    const { outcome } = error;
    // A stop that still carries a transfer counts as open, so it isn't reported as a failure. A
    // stop without one goes on to the text below.
    if (outcome.kind === "open" || (outcome.kind === "stopped" && outcome.transfer)) {
      return { kind: "open" };
    }
    if (outcome.kind === "refused") {
      const { refusalText } = await import("@/otherassets/send/confirm/refusalText");
      const said = refusalText(outcome.error, outcome.transfer);
      const text = typeof said === "string" ? said : t(said.key, said.values);
      return { kind: "failed", text, mayRetry: true };
    }
    const stop = outcome.error;
    const isOwn = stop instanceof DepositStopped;
    // "otherAssets:swap.errors.x" would be whole, but "otherAssets:swap.nvtGas.errors.x" wouldn't,
    // since the prefix has to match up to its last dot.
    const isWhole = isOwn && stop.textKey.startsWith("otherAssets:swap.errors.");
    return {
      kind: "failed",
      text: textOf(stop, network),
      isWhole,
      mayRetry: !(isOwn && stop.isFinal),
    };
  };

  const pay = async (terms: NonNullable<Terms>): Promise<DepositEnd> => {
    const { network, order, wallet, networkMode } = terms;
    const deposit = { ...terms, onFee: setFee };
    // The order's ID is the key, so a later try for the same order refers to the same kept
    // transfer.
    const kept = {
      address: wallet.address,
      key: order.swap_id,
      isOrder: true,
      check: () => demandPayableOrder(networkMode, order),
    };
    setIsRunning(true);
    try {
      const { buildEvmDeposit, buildTronDeposit } = await import("./nativeDeposit");
      // `mutateAsync` rejects on failure, which the `catch` below relies on. `variables` is a
      // function, so nothing is built until the mutation calls it.
      const { id } =
        network === "tron"
          ? await trc20.mutateAsync({ ...kept, variables: () => buildTronDeposit(deposit) })
          : await erc20.mutateAsync({
              ...kept,
              network,
              variables: () => buildEvmDeposit(deposit),
            });
      return { kind: "sent", txHash: id };
    } catch (error) {
      // The `await` keeps `isRunning` true until the end is known; without it, `finally` would run
      // first.
      return await endOf(error, network);
    } finally {
      setIsRunning(false);
    }
  };
  return { pay, fee, isRunning };
}
