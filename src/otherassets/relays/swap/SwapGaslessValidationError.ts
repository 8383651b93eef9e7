/** What the swap relay wants signed is incomplete, or doesn't match the order or the wallet. */
export class SwapGaslessValidationError extends Error {
  override readonly name = "SwapGaslessValidationError";

  constructor(readonly code: string) {
    super(code);
  }
}
