import { base58 } from "@scure/base";
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";
import type { Landed } from "../solana/ledger";
import { memoOf, transferOf } from "../solana/programs";
import { type Deposit, type Vault, vaultHash } from "./vault";

function isAddress(text: string): boolean {
  try {
    return base58.decode(text).length === 32;
  } catch {
    return false;
  }
}

export function solanaVault({ solanaLedger }: ServiceContext, network: Network): Vault {
  const ledger = solanaLedger(network);
  const address = base58.encode(Uint8Array.from(Buffer.from(vaultHash("solana", network), "hex")));

  const depositIn = ({ signature, instructions }: Landed): Deposit[] => {
    const [transfer] = instructions
      .flatMap((one) => transferOf(one) ?? [])
      .filter(({ destination }) => destination === address);
    const [memo = ""] = instructions.flatMap((one) => memoOf(one) ?? []);
    if (!transfer) return [];
    const { source: from, lamports } = transfer;
    return [{ hash: signature, from, amount: String(lamports), memo, isSettled: true }];
  };

  return {
    address,
    isAddress,
    async find(hash) {
      const found = ledger.find(hash);
      return found && depositIn(found)[0];
    },
    deposits: async () => ledger.historyOf(address).flatMap(depositIn).reverse(),
    async pay(to, amount) {
      // New addresses get test coins when they're first looked up, but not once they have a history. So look the
      // address up first, then pay.
      ledger.balance(to);
      return ledger.give(to, String(amount));
    },
  };
}
