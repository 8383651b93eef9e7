/** No new transfer was signed or sent, since the user has to confirm the relay's fee again. */
export class RelayFeeChangedError extends Error {
  override readonly name = "RelayFeeChangedError";

  /** The fee to confirm, in the token's base units. */
  constructor(readonly fee: bigint) {
    super("TERMS_CHANGED");
  }
}
