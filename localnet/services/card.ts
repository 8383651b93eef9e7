// The payment card of the dollar token: accounts by e-mail, two issuers, and money that goes in and out over the chain.
import { money, openCardBooks, networks } from "../card/book";
import { cards, priceOf, settingsJson, takeCardsFurther } from "../card/cards";
import { openCardChain } from "../card/chain";
import { cardControl } from "../card/control";
import { deposits, takeDepositsFurther } from "../card/deposits";
import { identity, takeCheckFurther } from "../card/identity";
import { createCardAuth } from "../card/people";
import { remittance } from "../card/remit/remittance";
import { spending, takeSpendingFurther } from "../card/spending";
import type { Network } from "../mainOrTest";
import type { Desk } from "../service";

export function card(desk: Desk) {
  const books = openCardBooks(desk);
  const people = createCardAuth(desk, books);
  const chains = {
    main: openCardChain(desk, "main"),
    test: openCardChain(desk, "test"),
  };
  const chainOf = (network: Network) => chains[network];
  const remittances = remittance(desk, people, chainOf);

  /** Everything goes on by one step. */
  const goOn = (network: Network) => {
    const book = books.of(network);
    if (book.settings.isHeld) return;
    const changes = Object.values(book.users).map((user) =>
      [
        takeCheckFurther(user),
        takeCardsFurther(book, user, chains[network]),
        takeDepositsFurther(book, user, chains[network]),
        takeSpendingFurther(user),
      ].includes(true),
    );
    if (changes.includes(true)) books.save(network);
    remittances.takeFurther(network);
  };
  const watch = (network: Network): void => {
    const timer = setTimeout(() => {
      try {
        goOn(network);
      } catch (error) {
        console.error("[local network]", error);
      }
      watch(network);
    }, books.of(network).settings.pause);
    timers[network] = timer;
  };
  const timers: Partial<Record<Network, ReturnType<typeof setTimeout>>> = {};
  networks.forEach(watch);
  desk.atEnd(() => Object.values(timers).forEach(clearTimeout));

  identity(desk, books, people);
  cards(desk, books, people, chainOf);
  deposits(people, chainOf, goOn);
  spending(desk, books, people);

  const { own } = people;
  own("GET /me", ({ user }) => ({
    email: user.email,
    kyc_mode: 1,
    card_provider: user.provider === "dezivu" ? 1 : 2,
  }));
  own("GET /visa/topup-settings", ({ book }) => settingsJson(book));
  for (const provider of ["tevau", "dezivu"] as const) {
    own(`GET /visa/${provider}/settings`, ({ book, user }) => {
      const { fee, deposit } = priceOf(book, { ...user, provider });
      return {
        create_fee_usd: money(fee),
        create_deposit_usd: provider === "dezivu" ? money(deposit) : undefined,
      };
    });
  }
  own("GET /assets/TOVI/networks", ({ network }) => [
    {
      active: true,
      network_ref: { code: "NORVANE" },
      contract_address: chains[network].identifier,
      decimals: 2,
    },
  ]);
  own("GET /messages", ({ user }, { query }) => {
    const size = Number(query.get("page_size") ?? 30);
    const first = (Number(query.get("page") ?? 1) - 1) * size;
    return { items: user.messages.slice(first, first + size) };
  });
  own("POST /devices", ({ user }, { body }) => {
    const { token } = body as { token?: unknown };
    if (typeof token === "string" && !user.devices.includes(token)) user.devices.push(token);
  });

  return { ...cardControl(books), ...remittances.control };
}
