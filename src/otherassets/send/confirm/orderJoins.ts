import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";

/** Awaited before every broadcast or post that pays the order, a repeated one too; a throw stops it. */
export type BuyOrderCheck = (
  payment: OtherAssetsSendSummaryParams & { buyOrderId: string },
  /** Empty for a relay, whose transaction is not known yet. */
  txHash: string,
) => unknown;

let check: BuyOrderCheck | undefined;

/** Handed in at start: orders lie above those who pay them. */
export const setBuyOrderCheck = (given: BuyOrderCheck): void => {
  check = given;
};

export const orderCheckFor = (params: OtherAssetsSendSummaryParams) => {
  const { buyOrderId } = params;
  const asked = check;
  return buyOrderId && asked
    ? (txHash: string) => asked({ ...params, buyOrderId }, txHash)
    : undefined;
};
