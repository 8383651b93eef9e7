import { brelRequestEmailOTP, brelVerifyEmailOTP } from "../../src/card/client/cardCalls";
import { brelCardBaseURL } from "../../src/card/client/cardClient";
import { useBrelCardStore } from "../../src/card/client/useBrelCardStore";
import type { LocalNetwork } from "../../localnet/network";

/** Signs in to the card service of the current network with a code sent by email. Returns the code. */
export async function signInToCard(
  { mail }: Pick<LocalNetwork["control"], "mail">,
  email = "Ada@Example.org",
): Promise<string> {
  await brelRequestEmailOTP(email);
  const [letter] = mail.read({ to: email });
  const code = /\d{6}/.exec(letter!.text)![0];
  const pair = await brelVerifyEmailOTP(email, code);
  useBrelCardStore.getState().setSession({
    email,
    baseUrl: brelCardBaseURL(),
    accessToken: pair.access_token,
    refreshToken: pair.refresh_token,
  });
  return code;
}
