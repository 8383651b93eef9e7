// The v1 relay: it submits signed token transfers to the chain and keeps a flat fee.
import { z } from "zod";
import { GASLESS_RELAY, EVM_NETWORKS } from "../evm/networks";
import type { Network } from "../mainOrTest";
import { type Call, type ServiceContext, Reply } from "../service";

/** The fee is in millionths of a token. */
const changeSchema = z.object({ fee: z.string().regex(/^\d+$/) });
const MIN_AMOUNT = 1_000_000n;

const uintSchema = z.union([z.string().regex(/^\d+$/), z.int().nonnegative()]).transform(BigInt);
const hex = z.templateLiteral(["0x", z.string().regex(/^[0-9a-fA-F]*$/)]);
const relaySchema = z.object({
  chainId: z.int(),
  request: z.object({
    from: hex,
    to: hex,
    tokenAddress: hex,
    amount: uintSchema,
    nonce: uintSchema,
    deadline: uintSchema,
  }),
  permit: z
    .object({ value: uintSchema, deadline: uintSchema, v: z.int(), r: hex, s: hex })
    .optional(),
  signature: hex,
});

// Loaded on first use, so that the network starts faster.
const loadAbi = async () => {
  const { encodeFunctionData, decodeAbiParameters, parseAbi } = await import("viem");
  const abi = parseAbi([
    "function allowance(address owner, address spender) view returns (uint256)",
    "function nonces(address owner) view returns (uint256)",
    "function permit(address owner, address spender, uint256 value, uint256 deadline, uint8 v, bytes32 r, bytes32 s)",
    "function forward((address from, address to, address tokenAddress, uint256 amount, uint256 nonce, uint256 deadline) request, uint256 flatFee, bytes signature)",
  ]);
  return { encodeFunctionData, decodeAbiParameters, abi };
};

export function gaslessRelay({ route, evmChain, keep }: ServiceContext) {
  const flatFee = keep("gaslessRelay", () => "500000");
  const chainOf = ({ params }: Call, chainId: number) => {
    const net: Network = params.network === "main" ? "main" : "test";
    const name = (["ethereum", "bsc"] as const).find(
      (known) => EVM_NETWORKS[known][net].chainId === chainId,
    );
    if (!name) throw new Reply(400, { error: `There is no relay for chain ${chainId}.` });
    return evmChain(name, net);
  };
  const readNumber = async (chain: ReturnType<typeof chainOf>, to: string, data: string) => {
    const { decodeAbiParameters } = await loadAbi();
    const answer = (await chain.read("eth_call", [{ to, data }, "latest"])) as `0x${string}`;
    return String(decodeAbiParameters([{ type: "uint256" }], answer)[0]);
  };

  route("GET /net/:network/gasless/api/supported/:chainId/:token", async (call) => {
    const chain = chainOf(call, Number(call.params.chainId));
    const token = chain.genesis.tokens.find(
      ({ address }) => address === call.params.token?.toLowerCase(),
    );
    if (!token) return { supported: false };
    const { encodeFunctionData, abi } = await loadAbi();
    const owner = hex.parse(call.query.get("userAddress"));
    const data = encodeFunctionData({
      abi,
      functionName: "allowance",
      args: [owner, GASLESS_RELAY],
    });
    const unit = 10n ** BigInt(token.decimals - 6);
    return {
      supported: true,
      supportsPermit: token.contract === "PermitToken",
      allowance: await readNumber(chain, token.address, data),
      relayContractAddress: GASLESS_RELAY,
      flatFee: String(BigInt(flatFee.value) * unit),
      minimumAmount: String(MIN_AMOUNT * unit),
    };
  });

  route("GET /net/:network/gasless/api/nonce/:chainId/:account", async (call) => {
    const { encodeFunctionData, abi } = await loadAbi();
    const account = hex.parse(call.params.account);
    const data = encodeFunctionData({ abi, functionName: "nonces", args: [account] });
    const chain = chainOf(call, Number(call.params.chainId));
    return { nonce: await readNumber(chain, GASLESS_RELAY, data) };
  });

  route("POST /net/:network/gasless/api/relay", async (call) => {
    const { chainId, request, permit, signature } = relaySchema.parse(call.body);
    const chain = chainOf(call, chainId);
    const token = chain.genesis.tokens.find(
      ({ address }) => address === request.tokenAddress.toLowerCase(),
    );
    if (!token) return new Reply(400, { success: false, error: "unknown token" });
    const { encodeFunctionData, abi } = await loadAbi();
    const run = async (to: string, data: string) => {
      const hash = await chain.sendFromFaucet({ to, data });
      const receipt = await chain.read("eth_getTransactionReceipt", [hash]);
      return { hash, isGood: (receipt as { status: string }).status === "0x1" };
    };
    if (permit) {
      const { value, deadline, v, r, s } = permit;
      const args = [request.from, GASLESS_RELAY, value, deadline, v, r, s] as const;
      await run(token.address, encodeFunctionData({ abi, functionName: "permit", args }));
    }
    const fee = BigInt(flatFee.value) * 10n ** BigInt(token.decimals - 6);
    const args = [request, fee, signature] as const;
    const data = encodeFunctionData({ abi, functionName: "forward", args });
    const { hash, isGood } = await run(GASLESS_RELAY, data);
    return isGood ? { success: true, txHash: hash } : { success: false, error: "refused" };
  });

  return {
    change: (input: z.input<typeof changeSchema>) => flatFee.set(changeSchema.parse(input).fee),
  };
}
