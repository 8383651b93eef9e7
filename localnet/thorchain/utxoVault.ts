// Bitcoin and Zcash: one output pays the vault, and another one, worth nothing, holds the memo.
import type { Network } from "../mainOrTest";
import { bitcoinAddressOf } from "../utxoChain/bitcoinRules";
import type { Transaction } from "../utxoChain/ledger";
import type { UtxoChainName } from "../utxoChain/ledgers";
import { zcashAddressOf } from "../utxoChain/zcashRules";
import type { ServiceContext } from "../service";
import { type Deposit, type Vault, vaultHash } from "./vault";

const CHAINS = {
  bitcoin: { addressOf: bitcoinAddressOf, scriptOf: (hash: string) => `0014${hash}` },
  zcash: { addressOf: zcashAddressOf, scriptOf: (hash: string) => `76a914${hash}88ac` },
} as const;

/** Longer memos have an extra byte before their length. */
const MEMO = /^6a(?:4c..|(?!4c)..)((?:..)+)$/;

export function utxoVault(
  { utxoLedgers }: ServiceContext,
  network: Network,
  chain: UtxoChainName,
): Vault {
  const ledger = utxoLedgers.of(chain, network);
  const { addressOf, scriptOf } = CHAINS[chain];
  const script = scriptOf(vaultHash(chain, network).slice(0, 40));

  function depositIn({ txid, inputs, outputs }: Transaction): Deposit[] {
    const paid = outputs.filter((output) => output.script === script);
    const [memo = ""] = outputs.flatMap((output) => MEMO.exec(output.script)?.[1] ?? []);
    if (paid.length === 0) return [];
    return [
      {
        hash: txid,
        from: addressOf(network, inputs[0]?.output.script ?? "") ?? "",
        amount: String(paid.reduce((sum, { value }) => sum + value, 0n)),
        memo: Buffer.from(memo, "hex").toString("utf8"),
        // Blocks are rare here, so a payment counts before it's mined.
        isSettled: true,
      },
    ];
  }

  return {
    address: addressOf(network, script)!,
    isAddress: (text) => ledger.rules.scriptOf(text) !== undefined,
    callOf: async ({ wallet }) => ({ change_address: wallet, change_before_memo: false }),
    async find(hash) {
      const found = ledger.find(hash.toLowerCase());
      return found && depositIn(found)[0];
    },
    deposits: async () => (ledger.read().histories.get(script) ?? []).flatMap(depositIn),
    async pay(to, amount) {
      // New addresses get test coins when they're first looked up, but not once they have a history. So look the
      // address up first, then pay.
      ledger.activityOf(to);
      return ledger.give({ to, amounts: [String(amount)] });
    },
  };
}
