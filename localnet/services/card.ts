// The TOVI payment card: accounts identified by email, two issuers, and payments in and out on the chain.
import { money, createCardStates, networks } from "../card/state";
import { cardRoutes, priceOf, settingsJson, advanceCards } from "../card/cards";
import { createCardChain } from "../card/chain";
import { cardControl } from "../card/control";
import { depositRoutes, advanceDeposits } from "../card/deposits";
import { identityRoutes, advanceChecks } from "../card/identity";
import { createCardAuth } from "../card/auth";
import { createRemittance } from "../card/remit/remittance";
import { spendingRoutes, advanceSpending } from "../card/spending";
import type { Network } from "../mainOrTest";
import type { ServiceContext } from "../service";

/**
 * Each network has its own state, chain, and timer. The timer moves the state ahead step by step,
 * while the routes and the returned control work on the same `states`.
 */
export function card(context: ServiceContext) {
  const states = createCardStates(context);
  const auth = createCardAuth(context, states);
  const chains = {
    main: createCardChain(context, "main"),
    test: createCardChain(context, "test"),
  };
  const chainOf = (network: Network) => chains[network];
  const remittances = createRemittance(context, auth, chainOf);

  /** Moves checks, cards, deposits, payments, and remittances ahead by one step. */
  const advance = (network: Network) => {
    const state = states.of(network);
    // Holding a network stops its remittances as well, but its timer keeps running, so the steps
    // resume once the hold ends.
    if (state.settings.isHeld) return;
    // The array makes all four steps run for each user. Joining them with `||` would skip the
    // later ones as soon as one reports a change.
    const changes = Object.values(state.users).map((user) =>
      [
        advanceChecks(user),
        advanceCards(state, user, chains[network]),
        advanceDeposits(state, user, chains[network]),
        advanceSpending(user),
      ].includes(true),
    );
    // Saves once for all users, and only if a step changed something.
    if (changes.includes(true)) states.save(network);
    remittances.advance(network);
  };
  // Each step schedules the next one after it is done, and reads the pause anew, so a changed
  // pause applies from the following step on.
  const scheduleStep = (network: Network): void => {
    const timer = setTimeout(() => {
      // Without the catch, an error in one step would skip the call that schedules the next, and
      // the network would stand still for good.
      try {
        advance(network);
      } catch (error) {
        console.error("[local network]", error);
      }
      scheduleStep(network);
    }, states.of(network).settings.pause);
    timers[network] = timer;
  };
  // Must be initialized before `scheduleStep` is first called on the next line, since that
  // function writes to it.
  const timers: Partial<Record<Network, ReturnType<typeof setTimeout>>> = {};
  networks.forEach(scheduleStep);
  // Each network has at most one pending timer, so clearing the latest ones ends the cycle.
  context.atEnd(() => Object.values(timers).forEach(clearTimeout));

  identityRoutes(context, states, auth);
  cardRoutes(context, states, auth, chainOf);
  depositRoutes(auth, chainOf, advance);
  spendingRoutes(context, states, auth);

  const { userRoute } = auth;
  userRoute("GET /me", ({ user }) => ({
    email: user.email,
    kyc_mode: 1,
    card_provider: user.provider === "dezivu" ? 1 : 2,
  }));
  userRoute("GET /visa/topup-settings", ({ state }) => settingsJson(state));
  for (const provider of ["tevau", "dezivu"] as const) {
    userRoute(`GET /visa/${provider}/settings`, ({ state, user }) => {
      // The copy of the user with another provider gives the price at either issuer, whichever one
      // the user has.
      const { fee, deposit } = priceOf(state, { ...user, provider });
      return {
        create_fee_usd: money(fee),
        create_deposit_usd: provider === "dezivu" ? money(deposit) : undefined,
      };
    });
  }
  userRoute("GET /assets/TOVI/networks", ({ network }) => [
    {
      active: true,
      network_ref: { code: "NORVANE" },
      contract_address: chains[network].identifier,
      decimals: 2,
    },
  ]);
  // Pages count from 1: page 2 with a size of 30 starts at index 30 and ends at 59. A page past
  // the end is an empty list.
  userRoute("GET /messages", ({ user }, { query }) => {
    const size = Number(query.get("page_size") ?? 30);
    const first = (Number(query.get("page") ?? 1) - 1) * size;
    return { items: user.messages.slice(first, first + size) };
  });
  userRoute("POST /devices", ({ user }, { body }) => {
    const { token } = body as { token?: unknown };
    // A token that is already known is not added again, so an app can register at every start.
    if (typeof token === "string" && !user.devices.includes(token)) user.devices.push(token);
  });

  return { ...cardControl(states), ...remittances.control };
}
