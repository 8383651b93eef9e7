// Ethereum and BNB Smart Chain: coins reach the vault through a contract, which logs the memo.
import { contractCall } from "../evm/contractCall";
import { addressIn } from "../evm/logs";
import { PAYOUT, VAULT_ROUTER } from "../evm/networks";
import { RpcError } from "../jsonRpc";
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";
import { type Deposit, type Vault, vaultHash } from "./vault";

const OWN_COIN = `0x${"0".repeat(40)}`;
const GAS = 100_000;
const DEPOSIT =
  "function depositWithExpiry(address vault, address asset, uint256 amount, string memo, uint256 expiration) payable";

type Log = { address: string; topics: string[]; data: string; transactionHash: string };
type Receipt = { status: string; logs: Log[] } | null;
type Sent = { from: string; to: string | null; value: string; input: string } | null;

/** The string whose length is in this word. */
function textAt(data: string, wordIndex: number): string {
  const start = wordIndex * 64;
  const length = Number.parseInt(data.slice(start, start + 64), 16);
  return Buffer.from(data.slice(start + 64, start + 64 + length * 2), "hex").toString("utf8");
}

const depositIn = ({ topics, data, transactionHash }: Log): Deposit => ({
  hash: transactionHash,
  from: addressIn(topics[1]),
  amount: String(BigInt(data.slice(0, 66))),
  memo: textAt(data.slice(2), 2),
  isSettled: true,
});

export function evmVault(
  { evmChain }: ServiceContext,
  network: Network,
  name: "ethereum" | "bsc",
): Vault {
  const chain = evmChain(name, network);
  const address = `0x${vaultHash(name, network).slice(0, 40)}`;
  const isDeposit = (log: Log) =>
    log.address === VAULT_ROUTER && addressIn(log.topics[2]) === address;

  return {
    address,
    router: VAULT_ROUTER,
    isAddress: (text) => /^0x[0-9a-fA-F]{40}$/.test(text),
    async callOf({ amount, memo, expiry }) {
      const { data } = await contractCall(DEPOSIT, [address, OWN_COIN, amount, memo, expiry]);
      return {
        to: VAULT_ROUTER,
        data,
        chain_id: chain.genesis.chainId,
        gas: GAS,
        decoded: { router: VAULT_ROUTER, asset: OWN_COIN },
      };
    },
    async find(hash) {
      try {
        const receipt = (await chain.read("eth_getTransactionReceipt", [hash])) as Receipt;
        const log = receipt?.logs.find(isDeposit);
        if (receipt) return log && depositIn(log);
        const sent = (await chain.read("eth_getTransactionByHash", [hash])) as Sent;
        if (sent?.to?.toLowerCase() !== VAULT_ROUTER) return undefined;
        const memo = textAt(sent.input.slice(10), 5);
        return {
          hash,
          from: sent.from,
          amount: String(BigInt(sent.value)),
          memo,
          isSettled: false,
        };
      } catch (error) {
        // A malformed hash has no transaction.
        if (error instanceof RpcError) return undefined;
        throw error;
      }
    },
    async deposits() {
      const filter = { address: VAULT_ROUTER, fromBlock: "0x0", toBlock: "latest" };
      const logs = (await chain.read("eth_getLogs", [filter])) as Log[];
      return logs.filter(isDeposit).map(depositIn);
    },
    async pay(to, amount) {
      const { data } = await contractCall("function pay(address to) payable", [to]);
      return chain.sendFromFaucet({ to: PAYOUT, value: amount, data });
    },
  };
}
