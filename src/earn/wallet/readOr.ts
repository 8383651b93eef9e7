// Keeps two things apart that look alike: a contract's "no", which is an answer, and a node that is down.
import { BaseError, ContractFunctionRevertedError, ContractFunctionZeroDataError } from "viem";

const isContractError = (error: unknown): boolean =>
  error instanceof BaseError &&
  error.walk(
    (one) =>
      one instanceof ContractFunctionRevertedError || one instanceof ContractFunctionZeroDataError,
  ) !== null;

/** `otherwise` when the contract refuses or isn't there. */
export async function readOr<T, U>(otherwise: U, read: () => Promise<T>): Promise<T | U> {
  try {
    return await read();
  } catch (error) {
    if (!isContractError(error)) throw error;
    return otherwise;
  }
}
