import { act, render, screen } from "@testing-library/react";
import { useMiningAuthStore } from "../pool/useMiningAuthStore";
import { PoolPasswordRow } from "./PoolPasswordRow";

test("the pool's password leaves the screen when the session ends", () => {
  const { setAuth, logout } = useMiningAuthStore.getState();
  setAuth({ accessToken: "a", refreshToken: "r", user: {} });
  render(<PoolPasswordRow label="Password" value="secret-7" />);
  expect(screen.queryByText("secret-7")).toBeTruthy();
  act(logout);
  expect(screen.queryByText("secret-7")).toBeNull();
});
