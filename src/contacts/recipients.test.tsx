import { fireEvent, render, renderHook, screen } from "@testing-library/react";
import type { UserAccount } from "@/user/accounts/account";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useVexaStore } from "@/user/layer2/useVexaStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import type { AddressBookChainType } from "./chains";
import { PostTransferSaveContact } from "./PostTransferSaveContact";
import { useAddressBookStore } from "./useAddressBookStore";
import { useRecipientOptions } from "./useRecipientOptions";

const kelv = (digits: string) => `kel01007${digits.repeat(64)}`;
const EVM = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";
const BITCOIN = "bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4";
const TEST_BITCOIN = "tb1qrp33g0q5c5txsp9arysrx4k6zdkfs4nce4xj0gdcccefvpysxf3q0sl5k7";

const account = (name: string, digits: string, networkMode = "MAIN_NET") =>
  ({ name, networkMode, shortAddress: kelv(digits), kelvAddress: `${digits}-long` }) as UserAccount;
const bitcoinWallet = (address: string) => ({
  type: 0,
  networks: { bitcoin: { network: "bitcoin" as const, address, assets: {} } },
});
const book = () => useAddressBookStore.getState();

beforeEach(async () => {
  await useAddressBookStore.persist.whenLoaded();
  useAddressBookStore.setState({ books: [] });
  useUserStore.setState({
    accounts: [account("Ada", "a1"), account("Bo", "b0"), account("Cy", "c1", "TEST_NET_2")],
    activeUser: "Ada",
  });
  useVexaStore.setState({ accounts: { Bo: { address: EVM, balance: "0", type: 0 } } });
  useOtherAssetsStore.setState({
    accounts: { Bo: bitcoinWallet(BITCOIN), Ada: bitcoinWallet(TEST_BITCOIN) },
  });
});

function optionsOn(chainType: AddressBookChainType) {
  const { result, unmount } = renderHook(() => useRecipientOptions(chainType));
  unmount();
  return result.current.map(({ nickname, source }) => `${nickname} (${source})`);
}

test("the picker offers the user's other accounts on the chain, then their contacts, without duplicates", () => {
  book().saveContact({ nickname: "Me too", address: `0x${kelv("B0")}` }, "KELV", "MAIN_NET");
  book().saveContact({ nickname: "Dee", address: kelv("d0") }, "KELV", "MAIN_NET");
  book().saveContact({ nickname: "Elsewhere", address: kelv("e0") }, "KELV", "TEST_NET_2");
  expect(optionsOn("KELV")).toEqual(["Bo (account)", "Dee (contact)"]);
  expect(optionsOn("VEXA")).toEqual(["Bo (account)"]);
  expect(optionsOn("BTC")).toEqual(["Bo (account)"]);
  // Ada's Bitcoin wallet is on the testnet.
  useUserStore.setState({ activeUser: "Bo" });
  expect(optionsOn("BTC")).toEqual([]);
});

const showPrompt = (address: string, chainType: AddressBookChainType = "KELV") =>
  render(
    <PostTransferSaveContact address={address} chainType={chainType} networkMode="MAIN_NET" />,
  );
const isAsked = () => screen.queryByText("Save this recipient to your address book?") !== null;
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

test.each<[string, string, AddressBookChainType, boolean]>([
  ["an unknown address", kelv("d0"), "KELV", true],
  ["another of the user's accounts", `0x${kelv("B0")}`, "KELV", false],
  ["the user's account on another network", "c1-long", "KELV", false],
  ["the user's layer-2 account", EVM.toLowerCase(), "VEXA", false],
  ["the user's layer-2 address on another chain", EVM, "ETH", true],
  ["the user's testnet wallet", TEST_BITCOIN.toUpperCase(), "BTC", false],
  ["an empty address", " ", "KELV", false],
])("the wallet offers to save only unknown recipients: %s", (_, to, chain, asked) => {
  showPrompt(to, chain);
  expect(isAsked()).toBe(asked);
});

test("a recipient is saved under an unused nickname, with a normalized address", () => {
  book().saveContact({ nickname: "Dee", address: kelv("e0") }, "KELV", "MAIN_NET");
  const { unmount } = showPrompt(`0x${kelv("D0")}`);
  press("Yes");
  const field = screen.getByLabelText("Nickname");
  const type = (value: string) => fireEvent.change(field, { target: { value } });
  type("D/ee");
  expect(screen.getByRole("alert").textContent).toContain("already in use");
  press("Confirm");
  type("Dee  Two ");
  press("Confirm");
  expect(screen.getByText("Saved to Norvane address book.")).toBeTruthy();
  expect(book().getContacts("KELV", "MAIN_NET").at(-1)).toEqual({
    id: expect.any(String),
    nickname: "Dee Two",
    address: kelv("d0"),
  });
  unmount();
  showPrompt(kelv("d0"));
  expect(isAsked()).toBe(false);
});
