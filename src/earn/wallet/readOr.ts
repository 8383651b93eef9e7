// Distinguishes a contract that refuses a call, which is a valid response, from a node that is down.
import { BaseError, ContractFunctionRevertedError, ContractFunctionZeroDataError } from "viem";

const isContractError = (error: unknown): boolean =>
  error instanceof BaseError &&
  error.walk(
    (one) =>
      one instanceof ContractFunctionRevertedError || one instanceof ContractFunctionZeroDataError,
  ) !== null;

/** Resolves to `otherwise` if the contract refuses or doesn't exist. */
export async function readOr<T, U>(otherwise: U, read: () => Promise<T>): Promise<T | U> {
  try {
    return await read();
  } catch (error) {
    if (!isContractError(error)) throw error;
    return otherwise;
  }
}
