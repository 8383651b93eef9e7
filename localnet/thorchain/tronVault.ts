/*
 * Turns the account at a hash-derived address into a vault: the ledger's transactions are narrowed
 * to successful TRX transfers to it and read as deposits, and payouts go through the ledger's own
 * payments.
 */
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";
import type { TronTransaction } from "../tron/ledger";
import { type Address, parseAddress, tronText } from "../tron/transaction";
import { type Deposit, type Vault, vaultHash } from "./vault";

export function tronVault({ tronLedger }: ServiceContext, network: Network): Vault {
  const ledger = tronLedger(network);
  const holder: Address = `0x${vaultHash("tron", network).slice(0, 40)}`;

  const depositIn = ({ txID, contract, memo = "", included }: TronTransaction): Deposit[] => {
    const isMine = contract.type === "TransferContract" && contract.to === holder;
    // A transfer that isn't in a block yet passes, and is reported with isSettled false.
    if (!isMine || (included && included.result !== "SUCCESS")) return [];
    return [
      {
        hash: txID,
        from: tronText(contract.owner),
        amount: String(contract.amount),
        memo: Buffer.from(memo, "hex").toString("utf8"),
        isSettled: included !== undefined,
      },
    ];
  };

  return {
    address: tronText(holder),
    isAddress: (text) => text.startsWith("T") && parseAddress(text) !== undefined,
    async open() {
      const { createdAt } = await ledger.account(holder);
      // This 1 TRX creates the account, so later payers aren't charged for a new one. After a
      // restart the replayed journal already has it.
      if (createdAt === undefined) await ledger.pay({ to: holder, amount: "1000000" });
    },
    async find(hash) {
      const found = await ledger.find(hash.toLowerCase());
      return found && depositIn(found)[0];
    },
    // The history is newest first, hence the reversal.
    deposits: async () => (await ledger.history()).flatMap(depositIn).reverse(),
    pay: (to, amount) => ledger.pay({ to: parseAddress(to)!, amount: String(amount) }),
  };
}
