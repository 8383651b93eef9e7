// The data of the kit's events, reduced to what the wallet reads.
import type { WalletKitTypes } from "@reown/walletkit";
import type { SessionTypes } from "@walletconnect/types";

export type SessionProposal = Pick<WalletKitTypes.SessionProposal, "id" | "params">;
export type SessionRequest = Pick<WalletKitTypes.SessionRequest, "id" | "topic" | "params">;
export type Session = SessionTypes.Struct;
