// Sending money abroad. The users are those of the card service, but they need neither a card nor an identity check.
import type { Network } from "../../mainOrTest";
import type { Call, ServiceContext } from "../../service";
import type { CardChain } from "../chain";
import { API, networkOf, type CardAuth, reject } from "../auth";
import { createRemitStates, type RemitState, remitUser, type RemitUser } from "./state";
import { remitControl } from "./control";
import { intentRoutes, advanceIntents } from "./intents";
import { payoutRoutes, advancePayouts } from "./payouts";
import { profileRoutes } from "./profile";

type RemitSession = { remit: RemitState; person: RemitUser; chain: CardChain };

export type RemitContext = {
  /** Adds a route that only signed-in users can call. */
  userRoute(pattern: string, answer: (session: RemitSession, call: Call) => unknown): void;
};

export function createRemittance(
  context: ServiceContext,
  auth: CardAuth,
  chainOf: (network: Network) => CardChain,
) {
  const states = createRemitStates(context);
  const assertNotDown = ({ isDown }: RemitState) => {
    if (isDown) reject(503, "Remittance is switched off.");
  };
  // No sign-in needed, since the wallet checks whether remittances are available before the user signs in.
  context.route(`GET ${API}/remit/settings`, (call) => {
    const state = states.of(networkOf(call));
    assertNotDown(state);
    return { enabled: state.isEnabled, tovi_symbol: "TOVI", tovi_to_usd_rate: "1" };
  });
  const userRoute: RemitContext["userRoute"] = (pattern, answer) =>
    auth.userRoute(pattern, async ({ user, network }, call) => {
      const remit = states.of(network);
      assertNotDown(remit);
      const session = { remit, person: remitUser(remit, user.email), chain: chainOf(network) };
      const result = await answer(session, call);
      if (!pattern.startsWith("GET")) states.save(network);
      return result;
    });
  profileRoutes({ userRoute });
  intentRoutes({ userRoute });
  payoutRoutes({ userRoute });

  return {
    /** Moves payouts and intents ahead by one step. */
    advance: (network: Network) => {
      const changes = Object.values(states.of(network).users).map((person) =>
        [advancePayouts(person), advanceIntents(person, chainOf(network))].includes(true),
      );
      if (changes.includes(true)) states.save(network);
    },
    control: remitControl(states),
  };
}
