/*
 * Checks that accounts which arrive after the hook has mounted get migrated. The shared store is
 * reset before each case and the hook mounts while the list is still empty, so its first call
 * returns early and the store subscription does the work.
 */
import { renderHook } from "@testing-library/react";
import type { UserAccount } from "./account";
import { useUpdateNetworkMode } from "./useUpdateNetworkMode";
import { useUserStore } from "./useUserStore";

const [MAIN, TEST] = ["MAIN_NET", "TEST_NET_2"];
const account = (name: string, networkMode?: string) =>
  ({ name, networkMode, detectorRootKey: "d" }) as UserAccount;

const inUse = () => {
  const { activeUser, currentAccountNetworkMode, isAccountNetworkMigrated } =
    useUserStore.getState();
  return [activeUser, currentAccountNetworkMode, isAccountNetworkMigrated];
};

beforeEach(async () => {
  await useUserStore.persist.whenLoaded();
  useUserStore.setState(useUserStore.getInitialState());
});

// An active account brings its own network along, as Bo does in the third case. Without one, the
// first account on the current network is taken.
test.each([
  ["an account without a network mode", [account("Ada")], "Ada", ["Ada", MAIN, true]],
  ["no active account", [account("Ada", TEST), account("Bo")], null, ["Bo", MAIN, true]],
  [
    "the second account on another network was active",
    [account("Ada", TEST), account("Bo", TEST)],
    "Bo",
    ["Bo", TEST, true],
  ],
  ["no accounts yet", [], null, [null, MAIN, false]],
])(
  "all accounts get a network mode, and the right account is active: %s",
  (_, accounts, activeUser, expected) => {
    renderHook(useUpdateNetworkMode);
    useUserStore.setState({ accounts, activeUser });
    expect(inUse()).toEqual(expected);
    expect(useUserStore.getState().accounts.every(({ networkMode }) => networkMode)).toBe(true);
  },
);
