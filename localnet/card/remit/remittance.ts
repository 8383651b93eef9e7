// Money for people abroad: the same users as those of the cards, but neither card nor identity check is needed.
import type { Network } from "../../mainOrTest";
import type { Call, Desk } from "../../service";
import type { CardChain } from "../chain";
import { API, networkOf, type People, refuse } from "../people";
import { openRemitBooks, type RemitBook, remitUser, type RemitUser } from "./book";
import { remitControl } from "./control";
import { intents, takeIntentsFurther } from "./intents";
import { payouts, takePayoutsFurther } from "./payouts";
import { profile } from "./profile";

type Visitor = { remit: RemitBook; person: RemitUser; chain: CardChain };

export type RemitDesk = {
  /** For a signed-in user, who sees nothing but his own records. */
  own(pattern: string, answer: (visitor: Visitor, call: Call) => unknown): void;
};

export function remittance(desk: Desk, people: People, chainOf: (network: Network) => CardChain) {
  const books = openRemitBooks(desk);
  const refuseWhenDown = ({ isDown }: RemitBook) => {
    if (isDown) refuse(503, "Remittance is switched off.");
  };
  // The wallet asks whether there is such a thing before anybody has signed in.
  desk.route(`GET ${API}/remit/settings`, (call) => {
    const book = books.of(networkOf(call));
    refuseWhenDown(book);
    return { enabled: book.isEnabled, tovi_symbol: "TOVI", tovi_to_usd_rate: "1" };
  });
  const own: RemitDesk["own"] = (pattern, answer) =>
    people.own(pattern, async ({ user, network }, call) => {
      const remit = books.of(network);
      refuseWhenDown(remit);
      const visitor = { remit, person: remitUser(remit, user.email), chain: chainOf(network) };
      const result = await answer(visitor, call);
      if (!pattern.startsWith("GET")) books.save(network);
      return result;
    });
  profile({ own });
  intents({ own });
  payouts({ own });

  return {
    /** Everything goes on by one step. */
    takeFurther: (network: Network) => {
      const changes = Object.values(books.of(network).users).map((person) =>
        [takePayoutsFurther(person), takeIntentsFurther(person, chainOf(network))].includes(true),
      );
      if (changes.includes(true)) books.save(network);
    },
    control: remitControl(books),
  };
}
