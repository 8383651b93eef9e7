import { act, render, screen } from "@testing-library/react";
import { SecretsShown } from "@/security/lock/shownSecret";
import { useMiningAuthStore } from "../pool/useMiningAuthStore";
import { PoolPasswordRow } from "./PoolPasswordRow";

test("the pool password is hidden while the app is locked and after the session ends", () => {
  const { setAuth, logout } = useMiningAuthStore.getState();
  setAuth({ accessToken: "a", refreshToken: "r", user: {} });
  const row = (isShown: boolean) => (
    <SecretsShown value={isShown}>
      <PoolPasswordRow label="Password" value="secret-7" />
    </SecretsShown>
  );
  const { rerender } = render(row(true));
  expect(screen.queryByText("secret-7")).toBeTruthy();
  rerender(row(false));
  expect(screen.queryByText("secret-7")).toBeNull();
  rerender(row(true));
  expect(screen.queryByText("secret-7")).toBeTruthy();
  act(logout);
  expect(screen.queryByText("secret-7")).toBeNull();
});
