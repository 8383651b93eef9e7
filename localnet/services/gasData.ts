// What the transfer relay and the swap relay report about a chain's newest block, so that wallets can price approvals.
import type { EvmChain } from "../evm/chain";
import { type Call, type ServiceContext, Reply } from "../service";

const toNumber = Number as (quantity: unknown) => number;

async function gasDataOf(chain: EvmChain, name: string): Promise<Reply> {
  await chain.refresh();
  const [block, gasPrice] = (await Promise.all([
    chain.read("eth_getBlockByNumber", ["latest", false]),
    chain.read("eth_gasPrice", []),
  ])) as [Record<"hash" | "number" | "timestamp" | "gasLimit" | "baseFeePerGas", string>, string];
  const now = chain.now();
  const data = {
    chain: name,
    chain_id: chain.genesis.chainId,
    block_hash: block.hash,
    block_number: toNumber(block.number),
    block_timestamp: toNumber(block.timestamp),
    block_gas_limit: toNumber(block.gasLimit),
    queried_at: now,
    gas_price: String(BigInt(gasPrice)),
    base_fee_per_gas: String(BigInt(block.baseFeePerGas)),
    max_priority_fee_per_gas: null,
  };
  // Wallets compare this header with `queried_at`, so both must follow the chain's clock, which may have been moved
  // ahead.
  return new Reply(200, data, { date: new Date(now * 1000).toUTCString() });
}

export function gasData({ route, evmChain }: ServiceContext) {
  const answer = ({ params, query }: Call) => {
    const name = query.get("chain");
    if (name !== "ethereum" && name !== "bsc") {
      return new Reply(400, { code: "UNSUPPORTED_CHAIN" });
    }
    return gasDataOf(evmChain(name, params.network === "main" ? "main" : "test"), name);
  };
  route("GET /net/:network/gasless/transfer-gasless/api/v1/rpc-info", answer);
  route("GET /net/:network/swap-relay/swap/gasless/rpc-info", answer);
}
