import { withPrimaryNodeTimeout } from "./request";

type Reads<Receipt> = {
  primary: () => Promise<Receipt>;
  fallback: () => Promise<Receipt>;
  /** Logged with the primary node's error. */
  warning: string;
};

/**
 * Reads a receipt from the node, or from the history endpoint if the node is slow, fails, or doesn't see the
 * transaction in a block yet.
 */
export async function readReceiptWithFallback<Receipt extends { status: string }>({
  primary,
  fallback,
  warning,
}: Reads<Receipt>): Promise<Receipt> {
  let unconfirmed: Receipt | undefined;
  try {
    const receipt = await withPrimaryNodeTimeout(primary());
    if (receipt.status !== "unconfirm") return receipt;
    unconfirmed = receipt;
  } catch (error) {
    console.warn(warning, error);
  }
  try {
    return await fallback();
  } catch (error) {
    if (unconfirmed) return unconfirmed;
    throw error;
  }
}
