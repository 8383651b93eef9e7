/** Nothing was signed: a relay takes another fee by now than the one that the user has confirmed. */
export class RelayFeeChangedError extends Error {
  override readonly name = "RelayFeeChangedError";

  /** The present one, in the token's base units. */
  constructor(readonly fee: bigint) {
    super("TERMS_CHANGED");
  }
}
