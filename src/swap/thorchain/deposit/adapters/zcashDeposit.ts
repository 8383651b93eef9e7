// ZEC is sent to Thorchain's vault transparently, with the memo in a separate output.
import {
  ZCASH_DUST_ZATS,
  isValidZcashAddress,
  zcashNetFor,
  zcashTransparentBase58Address,
} from "@/base/addresses/zcashAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import type { SelectionFailure } from "@/otherassets/chains/coinSelection";
import { getZcashChainState, getZcashUtxos } from "@/otherassets/chains/zcash/zcashApi";
import {
  computeZcashMax,
  selectZcashCoins,
  ZCASH_OP_RETURN_MAX_BYTES,
  zcashZip317FeeZats,
} from "@/otherassets/chains/zcash/zcashCoins";
import { buildAndSignZcashTransfer } from "@/otherassets/chains/zcash/zcashTransaction";
import { createTransferParser } from "../checkDeposit";
import { type DepositAdapter, rethrowAs, type ThorchainMinerFeeQuote } from "../depositAdapter";
import { selectionText } from "../depositFailure";
import { requireCoins, quoteCoins } from "./utxoDeposit";

/** Converts either form of a transparent address to the older one, so that they can be compared. */
const addressOf = (address: string, networkMode: NetworkMode) =>
  isValidZcashAddress(address, zcashNetFor(networkMode))
    ? (zcashTransparentBase58Address(address.trim()) ?? undefined)
    : undefined;

const reasonText = (reason: SelectionFailure) => selectionText(reason, ZCASH_DUST_ZATS, true);

/** `amount` is in base units. Without it, the fee is an estimate for a deposit that spends one UTXO. */
export async function quoteThorchainZcashMinerFee(
  networkMode: NetworkMode,
  address: string,
  amount?: bigint,
): Promise<ThorchainMinerFeeQuote> {
  // No fee rate is read here, unlike for Bitcoin: a ZIP 317 fee follows from the transaction's
  // inputs and outputs.
  const utxos = await getZcashUtxos(networkMode, address);
  // The memo isn't known yet, so the quote assumes the longest one allowed.
  const memoBytes = ZCASH_OP_RETURN_MAX_BYTES;
  // `baseFee` stands for one input and two outputs plus the memo. It is returned when no amount is
  // given, or when not even a maximum can be computed.
  return quoteCoins(
    {
      select: (wanted) => selectZcashCoins({ utxos, amount: wanted, memoBytes }),
      maximum: () => computeZcashMax({ utxos, memoBytes }),
      baseFee: zcashZip317FeeZats(1, 2, memoBytes),
    },
    amount,
  );
}

export const zcashDeposit: DepositAdapter = {
  rules: {
    foreignFamilies: ["solana", "tron"],
    addressOf,
    parse: createTransferParser({
      addressOf,
      chain: "zcash",
      isMemoExact: true,
      givesChange: true,
    }),
    maxMemoBytes: ZCASH_OP_RETURN_MAX_BYTES,
  },
  reasonText,
  // Selects coins from a fresh read, then builds and signs. Reading errors are reported as
  // `gas_unavailable`, and errors from the later steps go through `invalid_deposit`.
  async sign({ networkMode, wallet, deposit }) {
    const { address: from, privateKey } = wallet;
    const { to, amount, memo: opReturn, changeBeforeMemo: opReturnAfterChange } = deposit;
    // Zcash signatures commit to the consensus branch, so the branch id must be the network's
    // current one or the transaction would be rejected. It is read together with the chain's
    // height.
    const [utxos, { branchId, tipHeight }] = await Promise.all([
      getZcashUtxos(networkMode, from),
      getZcashChainState(networkMode),
    ]).catch(rethrowAs("gas_unavailable"));
    try {
      // Here the real memo's length counts, not the maximum that the quote assumed, so the two
      // fees can differ.
      const result = selectZcashCoins({ utxos, amount, memoBytes: opReturn.length });
      // Throws `insufficient_funds` with an explanation if the coins can't cover the deposit, so
      // the builder below is given a usable selection.
      const selection = requireCoins(result, reasonText);
      const net = zcashNetFor(networkMode);
      // `opReturnAfterChange` is passed on next to this route and keeps the change and memo
      // outputs in the order that was parsed from the instructions.
      const route = { net, from, to, selection, branchId, tipHeight };
      const signed = buildAndSignZcashTransfer(
        { ...route, opReturn, opReturnAfterChange },
        privateKey,
      );
      const { txid: id, hex: bytes, fee, outpoints, expiryHeight } = signed;
      // A Zcash transaction can't be mined after its expiry height, so the height is returned
      // along with the bytes.
      return { id, bytes, fee: String(fee), outpoints, expiryHeight };
    } catch (error) {
      return rethrowAs("invalid_deposit")(error);
    }
  },
  // The amount may be undefined here, in which case the quote falls back to the fee for one UTXO.
  quote: ({ networkMode, address, amount }) =>
    quoteThorchainZcashMinerFee(networkMode, address, amount),
};
