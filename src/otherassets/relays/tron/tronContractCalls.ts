// Shared by transfers and swaps that use the USDT forwarder. Each of them passes its own `makeError`.
import { TronWeb, utils } from "tronweb";
import type { NetworkMode } from "@/base/config/networkModes";
import { readTronChainId } from "../../endpoints/chainGuards";
import { createTronPublicClient } from "../../endpoints/tronClients";
import { TRON_GASLESS_MAX_UINT256 } from "./tronRules";

type ErrorFactory = (reason: string) => Error;

type Parameter = { type: "address" | "uint256"; value: string };
type ContractCall = {
  contract: string;
  signature: string;
  parameters: Parameter[];
  caller: string;
};

export const addressParam = (value: string): Parameter => ({ type: "address", value });
export const uint256Param = (value: string): Parameter => ({ type: "uint256", value });

/** Calls a read-only function that returns a single value. */
export async function readTronContract(
  client: TronWeb,
  { contract, signature, parameters, caller }: ContractCall,
  makeError: ErrorFactory,
): Promise<bigint> {
  const answer = await client.transactionBuilder.triggerConstantContract(
    contract,
    signature,
    {},
    parameters,
    caller,
  );
  const [value = ""] = answer.constant_result ?? [];
  if (!answer.result?.result || !/^[0-9a-f]{64}$/i.test(value)) {
    throw makeError(`Failed to read ${signature}`);
  }
  return BigInt(`0x${value}`);
}

type AllowanceParams = { token: string; owner: string; spender: string };

export const readTronAllowance = (
  client: TronWeb,
  { token, owner, spender }: AllowanceParams,
  makeError: ErrorFactory,
): Promise<bigint> =>
  readTronContract(
    client,
    {
      contract: token,
      signature: "allowance(address,address)",
      parameters: [addressParam(owner), addressParam(spender)],
      caller: owner,
    },
    makeError,
  );

/** In whole Unix seconds, or 0 if the node's block has no time. */
export async function readTronTime(client: TronWeb): Promise<number> {
  const block = await client.trx.getCurrentBlock();
  return Math.floor((block.block_header?.raw_data?.timestamp ?? 0) / 1000);
}

/** Undefined if the key is invalid. */
export function tronAddressOfKey(key: string): string | undefined {
  try {
    return TronWeb.address.fromPrivateKey(key) || undefined;
  } catch {
    return undefined;
  }
}

type Approval = AllowanceParams & {
  networkMode: NetworkMode;
  /** Without "0x". */
  privateKey: string;
  /** In sun. */
  feeLimit: number;
  extensionSeconds: number;
};

/** Signs an approval that lets the spender take any amount of the token. A relay broadcasts it. */
export async function signTronApproval(
  { networkMode, privateKey, token, owner, spender, feeLimit, extensionSeconds }: Approval,
  makeError: ErrorFactory,
): Promise<{ txID: string; rawDataHex: string; signature: string }> {
  const client = createTronPublicClient(networkMode, privateKey);
  const built = await client.transactionBuilder.triggerSmartContract(
    token,
    "approve(address,uint256)",
    { feeLimit, callValue: 0 },
    [addressParam(spender), uint256Param(TRON_GASLESS_MAX_UINT256)],
    owner,
  );
  if (!built.result?.result || !built.transaction) {
    throw makeError("Failed to build approve transaction");
  }
  // TronWeb's own `extendExpiration` compares the new time with the device's clock, which may be wrong.
  built.transaction.raw_data.expiration += extensionSeconds * 1000;
  const transaction = await client.transactionBuilder.newTxID(built.transaction);
  await readTronChainId(networkMode, client);
  const signed = await client.trx.sign(transaction, privateKey);
  const [signature = "", ...others] = signed.signature ?? [];
  if (others.length > 0 || !/^(0x)?[0-9a-f]{130}$/i.test(signature)) {
    throw makeError("Approve transaction must contain exactly one signature");
  }
  return { txID: signed.txID, rawDataHex: signed.raw_data_hex, signature };
}

const FORWARD_REQUEST = {
  ForwardRequest: [
    { name: "from", type: "address" },
    { name: "to", type: "address" },
    { name: "amount", type: "uint256" },
    { name: "fee", type: "uint256" },
    { name: "nonce", type: "uint256" },
    { name: "deadline", type: "uint256" },
  ],
};

type Domain = { name: string; version: string; chainId: number; verifyingContract: string };

/** Signs a request for the forwarder in `domain`. */
export function signTronRequest(
  domain: Domain,
  request: Record<"from" | "to" | "amount" | "fee" | "nonce" | "deadline", string>,
  privateKey: string,
): { digest: string; signature: string } {
  const { typedData } = utils;
  const signature = typedData.signTypedData(domain, FORWARD_REQUEST, request, privateKey);
  return {
    digest: typedData.hashTypedData(domain, FORWARD_REQUEST, request),
    signature: signature.startsWith("0x") ? signature : `0x${signature}`,
  };
}
