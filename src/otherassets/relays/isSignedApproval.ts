const MAX_LENGTH = 16_384;

/** What a relay takes for a signed transaction. */
export const isSignedApproval = (text: string): boolean =>
  /^0x\S*$/.test(text) && text.length <= MAX_LENGTH;
