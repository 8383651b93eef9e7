// Forward requests on Ethereum and BNB Smart Chain.
import { contractCall } from "../evm/contractCall";
import { FAUCET, type GenesisToken } from "../evm/genesis";
import { SWAP_FORWARDER } from "../evm/networks";
import { RpcError } from "../jsonRpc";
import { advanceApprovals, costOfApprovals } from "../relays/approval";
import { allowanceOf, balanceOf, contractReaderOf, resultOf } from "../relays/evmReads";
import type { ServiceContext } from "../service";
import { type ForwardChain, type ForwardOrder, totalOf } from "./forwardChains";
import { isSameWallet, type Order } from "./orders";

/**
 * Shared by the problem and forward signatures, so the check and the execution encode the same
 * tuple. Its field names match the keys that requestOf returns.
 */
const REQUEST =
  "(address from, address to, address tokenAddress, uint256 transferAmount, uint256 fee, uint256 nonce, uint256 deadline) request";
const PERMIT =
  "function permit(address owner, address spender, uint256 value, uint256 deadline, uint8 v, bytes32 r, bytes32 s)";
/**
 * Clients get this as the gas limit for their approval, and expectedFrom holds the posted
 * transactions to the same number, so the two can't drift apart.
 */
const APPROVAL_GAS = 60_000;

type ForwardAsset = Pick<Order, "network" | "token"> & { chain: "bsc" | "ethereum" };

/**
 * Builds the handler for one token on one network. Its methods share the chain and token found
 * here: detail tells the client what to sign, approvalProblem checks what comes back, and approve
 * and forward send it on chain.
 */
export function evmForwards(
  context: ServiceContext,
  { network, chain: name, token: method }: ForwardAsset,
): ForwardChain {
  const { evmChain, swapOrders } = context;
  const chain = evmChain(name, network);
  const { chainId } = chain.genesis;
  // The order's token is the lowercase symbol. It must be among the chain's genesis tokens,
  // because the code below reads its fields without a check.
  const token: GenesisToken = chain.genesis.tokens.find(
    ({ symbol }) => symbol.toLowerCase() === method,
  )!;

  const requestOf = ({ wallet, deposit, amountIn, forward }: ForwardOrder) => ({
    from: wallet,
    to: deposit,
    tokenAddress: token.address,
    transferAmount: amountIn,
    fee: forward.fee,
    nonce: forward.nonce,
    deadline: forward.deadline,
  });
  const expectedFrom = (from: string) => ({
    from,
    token: token.address,
    spender: SWAP_FORWARDER,
    gas: APPROVAL_GAS,
  });
  const supportsPermit = token.contract === "PermitToken";
  const permitOf = async (order: ForwardOrder, signature: string) => {
    // The signature is 0x plus 130 hex digits: 64 for r, 64 for s and 2 for v. Only s needs its
    // own 0x, and a v of 1b parses to 27.
    const [r, s, v] = [
      signature.slice(0, 66),
      `0x${signature.slice(66, 130)}`,
      signature.slice(130),
    ];
    const { wallet, forward } = order;
    // These values must equal the permit message that detail offers, with the total including the
    // fee; otherwise the signature doesn't match.
    const terms = [wallet, SWAP_FORWARDER, totalOf(order), BigInt(forward.deadline)];
    return (await contractCall(PERMIT, [...terms, Number.parseInt(v, 16), r, s])).data;
  };
  /** Whether the wallet has already used its one free approval for this token. */
  const hasUsedFreeApproval = (order: Order) =>
    swapOrders
      .all()
      .some(
        (other) =>
          other.id !== order.id &&
          other.network === network &&
          other.chain === name &&
          other.token === method &&
          isSameWallet(other.wallet, order.wallet) &&
          other.forward?.approvalHash !== undefined,
      );

  return {
    now: chain.now,
    // Scales a fee given with 6 decimals to the token's own: with 18 decimals, 250000 becomes
    // 250000 × 10^12. A token needs at least 6 decimals, since a negative BigInt exponent throws.
    feeOf: async (relayFee) => String(BigInt(relayFee) * 10n ** BigInt(token.decimals - 6)),
    // Reads the nonce without reserving it, so two calls with no transaction in between return the
    // same one.
    newNonce: async (wallet) =>
      String(
        await contractReaderOf(chain)<bigint>(
          SWAP_FORWARDER,
          "function getNonce(address) view returns (uint256)",
          wallet,
        ),
      ),
    async skipNonce(wallet) {
      const { data } = await contractCall("function skipNonce(address)", [wallet]);
      await chain.sendFromFaucet({ to: SWAP_FORWARDER, data });
    },
    balanceOf: (wallet) => balanceOf(chain, token.address, wallet),
    allowanceOf: (wallet) => allowanceOf(chain, token.address, wallet, SWAP_FORWARDER),
    problem: (order, signature) =>
      contractReaderOf(chain)<string>(
        SWAP_FORWARDER,
        `function problem(${REQUEST}, bytes signature) view returns (string)`,
        requestOf(order),
        signature,
      ),
    async approvalProblem(order, posted) {
      if ("permit_signature" in posted) {
        if (!supportsPermit) return "GASLESS_PERMIT_NOT_ELIGIBLE";
        const data = await permitOf(order, posted.permit_signature);
        try {
          // Runs the permit as a call that changes no state, from the same faucet account that
          // approve later sends it from.
          await chain.read("eth_call", [{ from: FAUCET, to: token.address, data }, "latest"]);
          return undefined;
        } catch (error) {
          // An RPC error here is reported as a bad signature; other errors aren't about the
          // permit, so they go up to the caller.
          if (!(error instanceof RpcError)) throw error;
          return "GASLESS_PERMIT_SIGNATURE_INVALID";
        }
      }
      // A lone signature ends here, and so does a TRON approval, which these chains can't use.
      if (!("approval_transactions" in posted)) return "GASLESS_APPROVAL_REQUIRED";
      if (hasUsedFreeApproval(order)) return "GASLESS_APPROVAL_SPONSORSHIP_USED";
      const expected = expectedFrom(order.wallet);
      const cost = await costOfApprovals(chain, posted.approval_transactions, expected);
      return cost === undefined ? "GASLESS_APPROVAL_SIGNATURE_INVALID" : undefined;
    },
    async approve({ forward, wallet, ...order }) {
      const { permit, approvals = [], approvalHash, isFunded } = forward;
      if (permit) {
        // For a permit, isFunded records that it was already sent. Without this check, the next
        // step would submit it again, though its nonce is used up.
        if (isFunded) return {};
        const data = await permitOf({ ...order, forward, wallet }, permit);
        await chain.sendFromFaucet({ to: token.address, data });
        return { isFunded: true };
      }
      if (approvalHash) {
        // Both outcomes count as mined, since only undefined means the transaction is still
        // waiting. After that the request asks for a new approval signature.
        const isMined = (await resultOf(chain, approvalHash)) !== undefined;
        return isMined ? { status: "approval_signature_required" } : {};
      }
      const changes = await advanceApprovals(chain, approvals, expectedFrom(wallet), isFunded);
      return changes === "rejected" ? { status: "approval_signature_required" } : (changes ?? {});
    },
    async forward(order) {
      const { data } = await contractCall(`function forward(${REQUEST}, bytes signature)`, [
        requestOf(order),
        order.forward.signature,
      ]);
      return chain.sendFromFaucet({ to: SWAP_FORWARDER, data });
    },
    resultOf: (hash) => resultOf(chain, hash),
    async detail(order, allowance) {
      const { forward, wallet } = order;
      // The allowance must cover amount and fee together: with 10000000 plus 250000, an allowance
      // of 10000000 is still short.
      const isShort = allowance < totalOf(order);
      const isRecovery = forward.status === "approval_signature_required";
      // Once a request has to be approved again, no permit is offered, so approval_required
      // becomes true if the allowance is short.
      const offersPermit = supportsPermit && isShort && !isRecovery;
      // The token's permit nonce is read only when a permit is offered, as other tokens may lack
      // that function. Otherwise the value is false and goes unused.
      const [gasPrice, permitNonce] = await Promise.all([
        chain.read("eth_gasPrice", []),
        offersPermit &&
          contractReaderOf(chain)<bigint>(
            token.address,
            "function nonces(address) view returns (uint256)",
            wallet,
          ),
      ]);
      return {
        chain_id: chainId,
        token_address: token.address,
        token_decimals: token.decimals,
        relay_address: SWAP_FORWARDER,
        domain: { name: "GaslessRelay", version: "1", chainId, verifyingContract: SWAP_FORWARDER },
        forward_request: requestOf(order),
        approval_required: isShort && !offersPermit,
        approval_sponsorship_available: !hasUsedFreeApproval(order),
        approval_spender: SWAP_FORWARDER,
        approval_gas_limit: APPROVAL_GAS,
        approval_gas_price: String(BigInt(gasPrice as string)),
        ...(offersPermit && {
          permit: {
            primary_type: "Permit",
            domain: {
              name: token.name,
              version: token.version,
              chainId,
              verifyingContract: token.address,
            },
            message: {
              owner: wallet,
              spender: SWAP_FORWARDER,
              value: String(totalOf(order)),
              nonce: String(permitNonce),
              deadline: forward.deadline,
            },
          },
        }),
      };
    },
  };
}
