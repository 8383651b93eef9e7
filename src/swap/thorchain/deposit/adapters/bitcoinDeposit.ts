// BTC is sent to Thorchain's vault, with the memo in a separate output.
import {
  bitcoinNetFor,
  normalizeBitcoinAddress,
  validateBitcoinAddress,
} from "@/base/addresses/bitcoinAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { getBitcoinUtxos } from "@/otherassets/chains/bitcoin/bitcoinApi";
import { getBitcoinFeeRate } from "@/otherassets/chains/bitcoin/bitcoinAssessment";
import {
  BITCOIN_UNKNOWN_RECIPIENT_TYPE,
  computeBitcoinMax,
  selectBitcoinCoins,
} from "@/otherassets/chains/bitcoin/bitcoinCoins";
import {
  BITCOIN_OP_RETURN_MAX_BYTES,
  bitcoinDustLimit,
  bitcoinFeeFor,
  bitcoinOpReturnOutputVb,
  estimateBitcoinVsize,
  hasBitcoinFeeRisen,
  isBitcoinFeeRateTooHigh,
} from "@/otherassets/chains/bitcoin/bitcoinFees";
import { buildAndSignBitcoinTransfer } from "@/otherassets/chains/bitcoin/bitcoinTransaction";
import type { SelectionFailure } from "@/otherassets/chains/coinSelection";
import { assert, createTransferParser } from "../checkDeposit";
import { type DepositAdapter, rethrowAs, type ThorchainMinerFeeQuote } from "../depositAdapter";
import { selectionText, ThorchainDepositError } from "../depositFailure";
import { requireCoins, quoteCoins } from "./utxoDeposit";

const addressOf = (address: string, networkMode: NetworkMode) =>
  normalizeBitcoinAddress(address, bitcoinNetFor(networkMode));

/**
 * Both reads run at once, and if either fails, the whole call fails. `sign` turns that into
 * `gas_unavailable`, while a quote passes the error on to its caller.
 */
const readWallet = async (networkMode: NetworkMode, address: string) => {
  const [utxos, feeRate] = await Promise.all([
    getBitcoinUtxos(networkMode, address),
    getBitcoinFeeRate(networkMode),
  ]);
  return { utxos, feeRate };
};

const reasonText = (reason: SelectionFailure) =>
  selectionText(reason, bitcoinDustLimit(BITCOIN_UNKNOWN_RECIPIENT_TYPE), false);

/** `amount` is in base units. Without it, the fee is an estimate for a deposit that spends one UTXO. */
export async function quoteThorchainBitcoinMinerFee(
  networkMode: NetworkMode,
  address: string,
  amount?: bigint,
): Promise<ThorchainMinerFeeQuote> {
  const { utxos, feeRate } = await readWallet(networkMode, address);
  // Stops before any coins are selected, so this refusal reports a fee and maximum of zero instead
  // of an estimate.
  if (isBitcoinFeeRateTooHigh(feeRate)) {
    return { ok: false, reason: "feeRateTooHigh", fee: 0n, maxAmount: 0n };
  }
  // The vault's address type and the memo aren't known yet, so the quote assumes the largest possible ones.
  const recipientType = BITCOIN_UNKNOWN_RECIPIENT_TYPE;
  const extraOutputVb = bitcoinOpReturnOutputVb(BITCOIN_OP_RETURN_MAX_BYTES);
  const terms = { utxos, feeRate, recipientType, extraOutputVb };
  // One input and two outputs: the vault's, and a p2wpkh one for the change. The memo's output
  // isn't in that list, so its size is added separately.
  const vsize = estimateBitcoinVsize(1, [recipientType, "p2wpkh"]) + extraOutputVb;
  // Without an amount, `select` isn't called and the result carries `baseFee`. The maximum is
  // computed either way, because it also tells whether the wallet can make a deposit at all.
  return quoteCoins(
    {
      select: (wanted) => selectBitcoinCoins({ ...terms, amount: wanted }),
      maximum: () => computeBitcoinMax(terms),
      baseFee: bitcoinFeeFor(vsize, feeRate),
    },
    amount,
  );
}

export const bitcoinDeposit: DepositAdapter = {
  rules: {
    foreignFamilies: ["evm", "bsc", "solana", "tron", "zcash"],
    addressOf,
    parse: createTransferParser({
      addressOf,
      chain: "bitcoin",
      isChainExact: true,
      isMemoExact: true,
      givesChange: true,
    }),
    maxMemoBytes: BITCOIN_OP_RETURN_MAX_BYTES,
  },
  reasonText,
  // Reads the coins and the fee rate again instead of relying on an earlier quote, then selects,
  // compares the fee with the one shown, and signs. The steps before signing can each stop the
  // deposit.
  async sign({ networkMode, wallet, deposit, terms, shownFee }) {
    const { address: from, privateKey } = wallet;
    const { to, amount, memo: opReturn, changeBeforeMemo: opReturnAfterChange } = deposit;
    const { utxos, feeRate } = await readWallet(networkMode, from).catch(
      rethrowAs("gas_unavailable"),
    );
    const net = bitcoinNetFor(networkMode);
    // Besides checking the address, this gives the vault's real address type, which the coin
    // selection below needs for the size of the transaction.
    const recipient = validateBitcoinAddress(to, net);
    assert(recipient.ok);
    // The same limit as in the quote, checked again because the rate may have risen since then.
    if (isBitcoinFeeRateTooHigh(feeRate)) {
      throw new ThorchainDepositError("gas_unavailable", reasonText("feeRateTooHigh"));
    }
    try {
      // Uses the vault's real type and the real memo where the quote assumed the largest ones, so
      // the fee can differ from the quoted one. `firstInputs` comes from the deposit's terms and
      // is handed to the selection.
      const result = selectBitcoinCoins({
        utxos,
        feeRate,
        amount,
        recipientType: recipient.type,
        extraOutputVb: bitcoinOpReturnOutputVb(opReturn),
        firstInputs: terms.firstInputs,
      });
      const selection = requireCoins(result, reasonText);
      // Compares the shown fee with that of the coins just selected, before anything is signed. If
      // no fee was shown, there is nothing to compare and the check is skipped.
      if (shownFee !== undefined && hasBitcoinFeeRisen(shownFee, selection.fee)) {
        const said = { key: "otherAssets:send.bitcoinFeeRisen" } as const;
        throw new ThorchainDepositError("gas_unavailable", said);
      }
      // `opReturnAfterChange` carries over the order of the change and memo outputs from the
      // parsed deposit. With `rbf` off, the transaction doesn't signal that it may be replaced; a
      // replacement would have a different txid from the id returned here.
      const plan = { net, from, to, selection, opReturn, opReturnAfterChange, rbf: false };
      const { txid, hex, fee, outpoints } = buildAndSignBitcoinTransfer(plan, privateKey);
      return { id: txid, bytes: hex, fee: String(fee), outpoints };
    } catch (error) {
      return rethrowAs("invalid_deposit")(error);
    }
  },
  quote: ({ networkMode, address, amount }) =>
    quoteThorchainBitcoinMinerFee(networkMode, address, amount),
};
