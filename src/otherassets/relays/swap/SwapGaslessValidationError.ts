/** What the swap relay asks to be signed is not what was ordered, or not all there. */
export class SwapGaslessValidationError extends Error {
  override readonly name = "SwapGaslessValidationError";

  constructor(readonly code: string) {
    super(code);
  }
}
