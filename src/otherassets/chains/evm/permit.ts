// Allowances by signature (EIP-2612). A signature is only valid for one domain: the token's name, version, chain, and
// address. Tokens report their domain in different ways, and after a wrong guess, the token rejects the signature.
import { type Address, domainSeparator, type Hex, parseAbi } from "viem";
import type { NetworkMode } from "@/base/config/networkModes";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { assertOtherAssetsChainId, readEVMChainId } from "../../endpoints/chainGuards";
import {
  createEVMPublicClient,
  type EvmPublicClient,
  type EvmWalletClient,
} from "../../endpoints/evmClients";

export type PermitDomain = {
  name: string;
  version: string;
  chainId: number;
  verifyingContract: Address;
};

export type PermitPayload = {
  usePermit: true;
  /** In base units of the token. */
  value: string;
  /** In Unix seconds. */
  deadline: number;
  v: number;
  r: Hex;
  s: Hex;
};

const abi = parseAbi([
  "function eip712Domain() view returns (bytes1 fields, string name, string version, uint256 chainId, address verifyingContract, bytes32 salt, uint256[] extensions)",
  "function name() view returns (string)",
  "function version() view returns (string)",
  "function DOMAIN_SEPARATOR() view returns (bytes32)",
  "function nonces(address owner) view returns (uint256)",
]);

const PERMIT = [
  { name: "owner", type: "address" },
  { name: "spender", type: "address" },
  { name: "value", type: "uint256" },
  { name: "nonce", type: "uint256" },
  { name: "deadline", type: "uint256" },
] as const;

export async function readPermitDomain(
  client: EvmPublicClient,
  token: Address,
  chainId: number,
): Promise<PermitDomain> {
  const contract = { address: token, abi } as const;
  const eip712Domain = await client
    .readContract({ ...contract, functionName: "eip712Domain" })
    .catch(() => undefined);
  if (eip712Domain) {
    const [, name, version, itsChainId, verifyingContract] = eip712Domain;
    return { name, version, chainId: Number(itsChainId), verifyingContract };
  }
  const name = await client.readContract({ ...contract, functionName: "name" });
  const domainOf = (version: string) => ({ name, version, chainId, verifyingContract: token });
  const separator = await client
    .readContract({ ...contract, functionName: "DOMAIN_SEPARATOR" })
    .catch(() => undefined);
  const fits = (version: string) =>
    domainSeparator({ domain: domainOf(version) }) === separator?.toLowerCase();
  const common = ["2", "1"].find(fits);
  if (common) return domainOf(common);
  const version = client.readContract({ ...contract, functionName: "version" });
  return domainOf(await version.catch(() => "1"));
}

/** Some signatures end with 0 or 1, but contracts expect 27 or 28. */
export function splitSignature(signature: Hex): Pick<PermitPayload, "v" | "r" | "s"> {
  const digits = signature.slice(2);
  const lastByte = Number.parseInt(digits.slice(128), 16);
  return {
    r: `0x${digits.slice(0, 64)}`,
    s: `0x${digits.slice(64, 128)}`,
    v: lastByte < 27 ? lastByte + 27 : lastByte,
  };
}

export async function buildPermitPayload(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
  wallet: EvmWalletClient,
  token: Address,
  owner: Address,
  spender: Address,
  value: bigint,
  deadline: number,
): Promise<PermitPayload> {
  const client = createEVMPublicClient(networkMode, network);
  const chainId = await readEVMChainId(networkMode, network, client);
  const [domain, nonce] = await Promise.all([
    readPermitDomain(client, token, chainId),
    client.readContract({ address: token, abi, functionName: "nonces", args: [owner] }),
  ]);
  assertOtherAssetsChainId(networkMode, network, chainId);
  if (domain.chainId !== chainId) throw new Error("UNSUPPORTED_CHAIN");
  const signature = await wallet.signTypedData({
    domain,
    types: { Permit: PERMIT },
    primaryType: "Permit",
    message: { owner, spender, value, nonce, deadline: BigInt(deadline) },
  });
  return { usePermit: true, value: String(value), deadline, ...splitSignature(signature) };
}
