// Makes the coin deposit of a Thorchain buy. A payment keeps the account and network that it started with, and
// continues even if its screen is closed. Coins are only sent while the order is waiting for them.
import type { NetworkMode } from "@/base/config/networkModes";
import type { KeyedText } from "@/i18n/keys";
import { swapRelayNow } from "@/otherassets/endpoints/serviceClients";
import type { KeptTransfer, SignedTransfer } from "@/otherassets/kept/keptTransfer";
import { runTransfer, type SigningTerms } from "@/otherassets/kept/runTransfer";
import { findKeptTransfer } from "@/otherassets/kept/transferRepositories";
import { swapOrderRemainingSeconds } from "../../relay/expiry";
import type { SwapRequestSigner } from "../../relay/requestSigning";
import { getThorchainCustomerDeposit, getThorchainOrder } from "../relay/thorchainClient";
import {
  isThorchainAwaitingCoinDeposit,
  thorchainCoinSymbol,
  type ThorchainOrder,
} from "../relay/thorchainOrder";
import { checkDeposit, assert, MIN_TIME_LEFT_MS } from "./checkDeposit";
import { depositAdapterOf } from "./depositAdapter";
import {
  depositFailureText,
  describeThorchainActionError,
  ThorchainDepositError,
} from "./depositFailure";
import { depositOfOrder, noteShownDeposit } from "./depositRecords";
import { thorchainDepositRepository } from "./depositRepository";
import { UNKNOWN_OUTCOME } from "./reportDeposit";
import { useThorchainDepositStore, withWinner } from "./useThorchainDepositStore";

type CoinDeposit = {
  networkMode: NetworkMode;
  /** The payer's short address on the main chain. */
  accountAddress: string;
  /** As the user saw it. */
  order: ThorchainOrder;
  signer: SwapRequestSigner;
  /** On the coin's chain. */
  wallet: { address: string; privateKey?: string } | undefined;
  /** The network fee that the user confirmed, in base units. */
  shownFee?: bigint;
};

export type CoinDepositResult = { txHash: string } | { failure: KeyedText };

/** Throws if the order can't be fetched, has ended, was paid, or might expire before the coins arrive. */
async function assertAwaitingDeposit({
  networkMode,
  signer,
  order: shown,
}: CoinDeposit): Promise<void> {
  let order: ThorchainOrder;
  try {
    order = await getThorchainOrder(networkMode, signer, shown.id);
  } catch {
    throw new ThorchainDepositError("gas_unavailable", { key: "common:networkUnstable" });
  }
  noteShownDeposit(order);
  const { status, legs, remaining_seconds: left, expires_at: end } = order;
  const isPaid = legs?.thorchain?.some((leg) => leg.deposit_tx_hash);
  const seconds = swapOrderRemainingSeconds(left, end, swapRelayNow(networkMode)) ?? 0;
  const isInTime = seconds * 1000 >= MIN_TIME_LEFT_MS;
  assert(isThorchainAwaitingCoinDeposit(status) && !isPaid && isInTime, "expired");
}

async function sign(deposit: CoinDeposit, terms: SigningTerms): Promise<SignedTransfer> {
  const { networkMode, accountAddress, order, signer, wallet } = deposit;
  const { adapter, network } = await depositAdapterOf(order.coin_chain);
  const { address = "", privateKey } = wallet ?? {};
  assert(address && privateKey, "unsupported_chain");
  // If there's a record that can't be read, its deposit may have been sent.
  const isReadable = findKeptTransfer({ networkMode, network, address }, order.id);
  assert(!depositOfOrder(order.id) || isReadable);
  // Otherwise, the user would pay for an order that delivers to someone else.
  assert(accountAddress !== "" && order.user_norvane_address?.trim() === accountAddress);
  await assertAwaitingDeposit(deposit);
  const payload = await getThorchainCustomerDeposit(networkMode, signer, order.id);
  const checked = checkDeposit({ networkMode, payload, order, signer: address }, adapter.rules);
  return adapter.sign({
    networkMode,
    network,
    wallet: { address, privateKey },
    deposit: checked,
    payload,
    terms,
    shownFee: deposit.shownFee,
  });
}

/** Never rejects. */
export async function payCoinDeposit(deposit: CoinDeposit): Promise<CoinDepositResult> {
  const { networkMode, order, wallet } = deposit;
  const unknown: CoinDepositResult = { failure: { key: UNKNOWN_OUTCOME } };
  const failed = (error: unknown, kept?: KeptTransfer): CoinDepositResult => {
    const text = describeThorchainActionError(error);
    console.warn(`[thorchain-${order.coin_chain}] ${text}`, error);
    return { failure: depositFailureText(error, thorchainCoinSymbol(order), kept) };
  };
  try {
    const { network } = await depositAdapterOf(order.coin_chain);
    const outcome = await runTransfer({
      networkMode,
      network,
      address: wallet?.address ?? "",
      key: order.id,
      isOrder: true,
      repository: thorchainDepositRepository,
      sign: (terms) => sign(deposit, terms),
      check: async (id) => {
        // The relay may have accepted an earlier attempt in the meantime. That record is final, so this attempt wasn't
        // saved.
        assert(depositOfOrder(order.id)?.txHash === id);
        await assertAwaitingDeposit(deposit);
      },
    });
    switch (outcome.kind) {
      case "sent": {
        const kept = depositOfOrder(order.id);
        if (kept) useThorchainDepositStore.getState().replace(withWinner(kept, outcome.id));
        return { txHash: outcome.id };
      }
      case "unknown":
        return unknown;
      case "stopped":
        // An earlier run's deposit may still go through.
        return outcome.transfer ? unknown : failed(outcome.error);
      case "failed":
        return failed(outcome.error, outcome.transfer);
    }
  } catch (error) {
    return failed(error);
  }
}
