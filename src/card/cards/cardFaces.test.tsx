import { render } from "@testing-library/react";
import { SecretsShown } from "@/security/lock/shownSecret";
import { CardBack } from "./CardFaces";

test("a card's number and CVC are removed from the page while the app is locked", () => {
  const details = { card_number: "4111222233334444", expire_date: "08/29", cvc: "731" };
  const card = (isShown: boolean) => (
    <SecretsShown value={isShown}>
      <CardBack details={details} onHide={() => undefined} />
    </SecretsShown>
  );
  const { container, rerender } = render(card(true));
  expect(container.textContent).toContain("4111 2222 3333 4444");
  rerender(card(false));
  expect(container.innerHTML).not.toMatch(/4444|731/);
  rerender(card(true));
  expect(container.textContent).toContain("731");
});
