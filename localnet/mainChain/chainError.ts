/** The codes by which wallets tell the node's refusals apart. */
export const ERROR_CODES = {
  unknownMethod: -32601,
  invalid: -32602,
  unknownAccount: -32001,
  /** Trying again changes nothing. */
  final: -32003,
  noKelvForFee: -32004,
  unknownTransaction: -32007,
  tooLittle: -32009,
  /** Enough is there, but part of it waits for its blocks. */
  locked: -32010,
  sponsorshipExpired: -32012,
  sponsorLacksKelv: -32013,
};

export class ChainError extends Error {
  readonly code: number;
  constructor(reason: keyof typeof ERROR_CODES, message: string) {
    super(message);
    this.code = ERROR_CODES[reason];
  }
}
