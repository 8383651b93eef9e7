// The service for the bridge's liquidity pools: it lists them, reports a lender's weight, and signs proofs for reward
// claims.
import { FAUCET } from "../evm/genesis";
import { EVM_NETWORKS } from "../evm/networks";
import { LIQUIDITY_POOLS, VEXA_CONTRACTS } from "../evm/vexaContracts";
import type { Network } from "../mainOrTest";
import { type Call, type ServiceContext, Reply } from "../service";
import { currentContractReaderOf } from "../vexa/contractReader";

/**
 * The parts of a receipt's log entry that are needed to recognize a claim.
 */
type Log = { address: string; topics: string[] };

/** ClaimRequested(bytes32 indexed orderId, address indexed lpaContract, address indexed receiver, uint256 amount) */
const CLAIM_REQUESTED = "0x63f090c19f2e1959a1a8004b7993b83a7148e1e9d3f6fdc4374556324a89f3fc";

/**
 * The query decides on the network, since the path is the same for both. Without a `chain_id`, the
 * number is 0, and no network is found.
 */
const netOf = (call: Call): Network | undefined =>
  (["main", "test"] as const).find(
    (net) => EVM_NETWORKS.vexa[net].chainId === Number(call.query.get("chain_id")),
  );

const notFound = () => new Reply(404, { error: "Not found" });

export function bridgeLiquidity({ route, keep, evmChain }: ServiceContext) {
  /** How many times a proof was requested, by order ID. */
  const proofRequests = keep<Record<string, number>>("bridgeLiquidity", () => ({}));

  // Only the chain ID and the node's URL depend on the network. The contracts have the same
  // addresses on both.
  const poolsOf = (origin: string, net: Network) =>
    LIQUIDITY_POOLS.map(({ symbol, token, decimals, agent, lpToken }) => ({
      chain_id: EVM_NETWORKS.vexa[net].chainId,
      rpc_url: `${origin}/net/${net}/vexa`,
      title: `${symbol} bridge pool`,
      description: `Lend ${symbol} to the bridge and earn ZIRED.`,
      apr: symbol === "WKELV" ? "12.5%" : "8%",
      lpa_contract: agent,
      underlying_token_address: token,
      lptoken_address: lpToken,
      lptoken_name: `Bridge liquidity in ${symbol}`,
      lptoken_symbol: `lp${symbol}`,
      lptoken_decimals: decimals,
      lptoken_total_supply: "0",
    }));

  // One service for both networks.
  const base = "/net/test/vexa-service/liquidity/api/v1";
  route(`GET ${base}/pools`, ({ origin }) => {
    // The list ends with a copy of the first pool under another chain ID, so clients have to pick
    // the pools of their own chain.
    const [elsewhere] = poolsOf(origin, "main");
    const pools = [...poolsOf(origin, "main"), ...poolsOf(origin, "test")];
    return { pools: [...pools, { ...elsewhere, chain_id: 1, title: "A pool on another chain" }] };
  });

  route(`GET ${base}/claimable-rewards`, async (call) => {
    const net = netOf(call);
    const agent = call.query.get("lpa_contract")?.toLowerCase();
    // Only the agents of listed pools are asked for a weight. They're compared in lower case, as
    // the query may have a checksummed address.
    if (!net || !LIQUIDITY_POOLS.some((pool) => pool.agent === agent)) return notFound();
    const signature = "function getWeight(address) view returns (uint256)";
    const holder = call.query.get("holder");
    return {
      weight: String(
        await currentContractReaderOf(evmChain("vexa", net))<bigint>(agent!, signature, holder),
      ),
    };
  });

  // Gives a proof only for an order whose claim is found in the logs of the given transaction.
  route(`GET ${base}/verify`, async (call) => {
    const net = netOf(call);
    const orderId = call.query.get("orderId")?.toLowerCase() ?? "";
    if (!net) return notFound();
    const chain = evmChain("vexa", net);
    const receipt = (await chain.read("eth_getTransactionReceipt", [call.query.get("txid")])) as {
      logs: Log[];
    } | null;
    // The event has to come from the liquidity manager and name this very order. The same event
    // from another contract, or a claim for another order, doesn't count. A reverted transaction
    // has no logs and so can't pass.
    const isClaim = ({ address, topics }: Log) =>
      address.toLowerCase() === VEXA_CONTRACTS.LIQUIDITY_MANAGER &&
      topics[0] === CLAIM_REQUESTED &&
      topics[1] === orderId;
    if (!receipt?.logs.some(isClaim)) return notFound();
    // Only valid claims are counted, as the others have returned by now. The first request makes
    // the count 1 and gets an empty object, and the second makes it 2 and gets the proof. The
    // count is saved, so a restart in between doesn't start it over.
    const count = (proofRequests.value[orderId] ?? 0) + 1;
    proofRequests.set({ ...proofRequests.value, [orderId]: count });
    // The first request gets no proof yet, as if the service were still checking.
    return count < 2 ? {} : { proof: await chain.read("eth_sign", [FAUCET, orderId]) };
  });
}
