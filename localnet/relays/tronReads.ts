// What relays read from Tron, and the format of its forwarder's requests.
import { contractReader } from "../evm/contractCall";
import { FAUCET } from "../evm/genesis";
import type { TronLedger } from "../tron/ledger";
import { TRON_FORWARDER } from "../tron/networks";
import { type Address, parseAddress } from "../tron/transaction";

export const FORWARDER = parseAddress(TRON_FORWARDER)!;
/** The request parameter of the forwarder's functions. */
export const TRON_REQUEST =
  "(address from, address to, uint256 amount, uint256 fee, uint256 nonce, uint256 deadline) request";

export const tronReader = (ledger: TronLedger) =>
  contractReader(async (to, data) => {
    const call = { owner: FAUCET, to: to as Address, amount: 0n, data } as const;
    return `0x${(await ledger.dryRun({ type: "TriggerSmartContract", ...call })).output}`;
  });

export const tronBalance = (ledger: TronLedger, owner: Address) =>
  tronReader(ledger)<bigint>(
    ledger.network.token.address,
    "function balanceOf(address) view returns (uint256)",
    owner,
  );

/** How much the forwarder may spend. */
export const tronAllowance = (ledger: TronLedger, owner: Address) =>
  tronReader(ledger)<bigint>(
    ledger.network.token.address,
    "function allowance(address, address) view returns (uint256)",
    owner,
    FORWARDER,
  );
