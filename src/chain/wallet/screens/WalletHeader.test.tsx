/*
 * Follows the total on the wallet's home through the stages of what is known about tokens.
 * Configuration and current account live in global stores, so each step builds on the one before.
 */
import { act, screen } from "@testing-library/react";
import { PrivacyLevel } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { openScreens } from "../../../../tools/test/openScreens";
import { WalletHeader } from "./WalletHeader";

localNetwork();

test("the home shows no total until it's known whether tokens are part of it", async () => {
  const account = await createTestAccount();
  makeCurrent(account);
  const status = { totalBalance: "10000000000" };
  const incoming = { kelv: "0", dolv: "0" };
  const Home = () => <WalletHeader account={account} status={status} incoming={incoming} />;
  openScreens({ Home });
  // The price has loaded.
  await screen.findByText("≈ $125.00");
  const shows = (sum: string) => expect(screen.queryByText(sum)).toBeTruthy();
  // The price is already there, so the dash can only come from the open question about tokens.
  shows("—");

  const configure = (isNVTEnabled: boolean) =>
    act(() => useServerConfigStore.getState().setServerConfig({ isNVTEnabled }));
  configure(false);
  shows("$125.00");
  // Tokens add $500.00 to the $125.00 in KELV.
  configure(true);
  await screen.findByText("$625.00");

  // The configuration is unknown again, so now the account itself must rule tokens out.
  act(() => {
    useServerConfigStore.setState({ serverConfig: null });
    makeCurrent({ ...account, shortAddress: "kel1", privacyLevel: PrivacyLevel.fullPrivacy });
  });
  shows("$125.00");
});
