// Forward requests on Tron. They use the same forwarder as the Tron relay's transfers.
import { randomInt } from "node:crypto";
import { contractCall } from "../evm/contractCall";
import type { Network } from "../mainOrTest";
import {
  APPROVAL_FEE_LIMIT,
  broadcast,
  fundSigner,
  type SignedTransaction,
  tronApprover,
} from "../relays/tronApproval";
import {
  FORWARDER,
  TRON_REQUEST,
  tronAllowance,
  tronBalance,
  tronReader,
} from "../relays/tronReads";
import type { ServiceContext } from "../service";
import { TRON_FORWARDER, TRON_TOKENS } from "../tron/networks";
import { parseAddress } from "../tron/transaction";
import type { ForwardChain, ForwardOrder } from "./forwardChains";

/**
 * The largest uint256, as a decimal string. It is the allowance that a wallet is asked to approve,
 * not the amount of one order.
 */
const MAX = String((1n << 256n) - 1n);
/** Keeps these nonces below the ones that wallets choose for their own transfers. */
const MAX_NONCE = 2 ** 40;

/**
 * The amount includes the fee, which is also listed separately: amountIn "10000000" with fee
 * "500000" gives "10500000". BigInt makes this an addition instead of a joining of strings.
 */
const requestOf = ({ wallet, deposit, amountIn, forward }: ForwardOrder) => ({
  from: wallet,
  to: deposit,
  amount: String(BigInt(amountIn) + BigInt(forward.fee)),
  fee: forward.fee,
  nonce: forward.nonce,
  deadline: forward.deadline,
});
/**
 * The same request with parsed addresses, for encoding contract calls. The spread has to come
 * first, or the wallet's own address forms would replace the parsed ones.
 */
const evmRequestOf = (order: ForwardOrder) => ({
  ...requestOf(order),
  from: parseAddress(order.wallet),
  to: parseAddress(order.deposit),
});
const toSignedTransaction = (approval: {
  tx_id: string;
  raw_data_hex: string;
  signature: string;
}): SignedTransaction => ({
  id: approval.tx_id,
  raw: approval.raw_data_hex,
  signature: approval.signature,
});

export function tronForwards({ tronLedger }: ServiceContext, network: Network): ForwardChain {
  const ledger = tronLedger(network);
  const { chainId } = ledger;
  const read = tronReader(ledger);
  // Resolves to undefined until the transaction is included in a block, then to true for SUCCESS
  // and false for another result. approve relies on undefined meaning "not mined yet".
  const resultOf: ForwardChain["resultOf"] = async (hash) => {
    const result = (await ledger.find(hash))?.included?.result;
    return result && result === "SUCCESS";
  };
  return {
    // Block time is in milliseconds, so 1700000000999 becomes 1700000000. Time follows the ledger,
    // not the machine's clock.
    now: () => Math.floor(ledger.block().timestamp / 1000),
    feeOf: async () =>
      String(await read<bigint>(FORWARDER, "function flatFee() view returns (uint256)")),
    // Drawn at random from 0 up to, but not including, MAX_NONCE. No counter is kept, which is why
    // skipNonce has nothing to do.
    newNonce: async () => String(randomInt(MAX_NONCE)),
    skipNonce: async () => undefined,
    balanceOf: (wallet) => tronBalance(ledger, parseAddress(wallet)!),
    allowanceOf: (wallet) => tronAllowance(ledger, parseAddress(wallet)!),
    problem: (order, signature) =>
      read<string>(
        FORWARDER,
        `function problem(${TRON_REQUEST}, bytes signature) view returns (string)`,
        evmRequestOf(order),
        signature,
      ),
    // Resolves to an error code, or to undefined if the posted approval was signed by the order's
    // own wallet.
    async approvalProblem({ wallet }, posted) {
      if (!("tron_approval" in posted)) return "GASLESS_APPROVAL_REQUIRED";
      const approver = tronApprover(ledger, toSignedTransaction(posted.tron_approval), FORWARDER);
      return approver === parseAddress(wallet) ? undefined : "GASLESS_APPROVAL_SIGNATURE_INVALID";
    },
    // Takes one step per call and returns the fields to change in the order: first isFunded, then
    // approvalHash, then nothing until the approval is mined. The caller has to keep these fields,
    // since the next call picks its step from them.
    async approve({ forward }) {
      const { tronApproval, approvalHash, isFunded } = forward;
      if (!tronApproval) return { status: "approval_signature_required" };
      if (approvalHash) {
        // A failed approval counts as mined too, because false differs from undefined. Both
        // results lead back to asking for a signature.
        const isMined = (await resultOf(approvalHash)) !== undefined;
        return isMined ? { status: "approval_signature_required" } : {};
      }
      const signed = toSignedTransaction(tronApproval);
      // Funding comes before the broadcast because the signer pays the network's fee for the
      // approval. Returning here records the funding, so the next call goes straight to the
      // broadcast.
      if (!isFunded) {
        await fundSigner(ledger, signed);
        return { isFunded: true };
      }
      // A truthy answer from broadcast means the approval was not taken, so a new signature is
      // requested.
      return (await broadcast(ledger, signed))
        ? { status: "approval_signature_required" }
        : { approvalHash: signed.id };
    },
    async forward(order) {
      const { data } = await contractCall(`function forward(${TRON_REQUEST}, bytes signature)`, [
        evmRequestOf(order),
        order.forward.signature,
      ]);
      return ledger.act({ to: FORWARDER, data });
    },
    resultOf,
    async detail({ ...order }, allowance) {
      const { forward, wallet } = order;
      // The domain and forward_request are what the wallet signs, so they must match what the
      // contract hashes, or the signature would not verify. The approval part appears only at zero
      // allowance: otherwise the spread of false adds no field.
      return {
        chain_id: chainId,
        token_address: TRON_TOKENS[network],
        token_decimals: ledger.network.token.decimals,
        relay_address: TRON_FORWARDER,
        domain: { name: "USDTForwarder", version: "2", chainId, verifyingContract: TRON_FORWARDER },
        forward_request: requestOf(order),
        fee_type: "flat",
        fee_value: forward.fee,
        approval_required: allowance === 0n,
        ...(allowance === 0n && {
          approval: {
            owner_address: wallet,
            contract_address: TRON_TOKENS[network],
            spender_address: TRON_FORWARDER,
            amount: MAX,
            fee_limit_sun: APPROVAL_FEE_LIMIT,
            expiration_extension_seconds: 540,
          },
        }),
      };
    },
  };
}
