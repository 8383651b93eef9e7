/** The codes by which wallets tell the node's errors apart. */
export const ERROR_CODES = {
  unknownMethod: -32601,
  invalid: -32602,
  unknownAccount: -32001,
  /** Retrying won't help. */
  final: -32003,
  noKelvForFee: -32004,
  unknownTransaction: -32007,
  tooLittle: -32009,
  /** Some outputs aren't confirmed yet, or another transaction has spent them. */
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
