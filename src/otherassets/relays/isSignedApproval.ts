const MAX_LENGTH = 16_384;

/** Whether a relay would accept this string as a signed transaction. */
export const isSignedApproval = (text: string): boolean =>
  /^0x\S*$/.test(text) && text.length <= MAX_LENGTH;
