/** The first topic of a token's transfer event. The payer and the payee are the next two. */
export const TRANSFER_TOPIC = "0xddf252ad1be2c89b69c2b068fc378daa952ba7f163c4a11628f55a4df523b3ef";

export const addressIn = (topic = ""): `0x${string}` => `0x${topic.slice(-40)}`;
