import { NavigationContext } from "@react-navigation/native";
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react";
import { encodeQR } from "qr";
import { decodeQR } from "qr/decode.js";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QueryProvider } from "@/base/query/QueryProvider";
import { qrScanner } from "@/platform/qrScanner";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { ConfirmModalProvider } from "@/ui/confirm/ConfirmModalProvider";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useUserStore } from "@/user/accounts/useUserStore";
import { PaymentScanner } from "./PaymentScanner";

const EVM = "0xde0B295669a9FD93d5F28D9Ec85E40f4cb697BAe";
const BITCOIN = "bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4";
const TOKEN = `0x${"cd".repeat(20)}`;
const TRON = "TJRabPrwbZy45sbavfcjinPJC18kjpRTv8";
const SOLANA = "4fYNw3dojWmQ4dXtSGE9epjRGy9pFSx62YypT7avPYvA";
const ZCASH = "t1VmmGiyjVNeCjxDZzg7vZmd99WyzVby9yC";
const KELV = `kel01007${"a1".repeat(64)}`;

/** Turns the text into a QR code, and reads that as a phone would. */
function seenIn(text: string): string {
  const rows = encodeQR(text, "raw", { border: 4, scale: 4 });
  const data = rows.flat().flatMap((dark) => (dark ? [0, 0, 0, 255] : [255, 255, 255, 255]));
  const size = { width: rows.length, height: rows.length };
  return decodeQR({ ...size, data: Uint8Array.from(data) });
}

const readPicture = jest.spyOn(qrScanner, "readPicture");
const askForPictures = jest.spyOn(qrScanner, "askForPictures");
const askForCamera = jest.spyOn(qrScanner, "askForCamera").mockResolvedValue("denied");

function openScanner() {
  const account = { name: "Ada", networkMode: "MAIN_NET", shortAddress: KELV };
  useUserStore.setState({ accounts: [account], activeUser: "Ada" });
  const chainId = { MAIN_NET: { ethereum: 1, "bnb-smart-chain": 56 } };
  useServerConfigStore.setState({ serverConfig: { chainId } as never });
  const dispatch = jest.fn();
  const goBack = jest.fn();
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <LayerHost>
          <ConfirmModalProvider>
            <NavigationContext value={{ dispatch, goBack } as never}>
              <PaymentScanner />
            </NavigationContext>
          </ConfirmModalProvider>
        </LayerHost>
      </QueryProvider>
    </SafeAreaProvider>,
  );
  /** The forms that replaced the scanner, with their parameters. */
  const opened = () =>
    dispatch.mock.calls.map(
      ([action]: [{ type: string; payload: { name: string; params: object } }]) => [
        action.type,
        action.payload.name,
        ...Object.values(action.payload.params).filter((value) => value !== undefined),
      ],
    );
  return { opened, goBack };
}

const press = async (name: string) => {
  const button = await screen.findByRole<HTMLButtonElement>("button", { name });
  await waitFor(() => expect(button.disabled).toBe(false));
  fireEvent.click(button);
};
const scan = (text: string) => {
  readPicture.mockResolvedValueOnce([seenIn(text)]);
  return press("From Album");
};

test.each([
  [KELV, ["send", KELV]],
  [`ethereum:${EVM}@56`, ["otherAssetsSend", EVM, "bnb-smart-chain"]],
  [`ethereum:${EVM}@44001`, ["vexaSend", EVM]],
  [`ethereum:${TOKEN}@1/transfer?address=${EVM}`, ["otherAssetsSend", EVM, "ethereum"]],
  [TRON, ["otherAssetsSend", TRON, "tron"]],
  [SOLANA, ["otherAssetsSend", SOLANA, "solana", "SOL"]],
  [`zcash:${ZCASH}?amount=2`, ["otherAssetsSend", ZCASH, "zcash", "ZEC", "2"]],
  [`bitcoin:${BITCOIN}?amount=0.5`, ["otherAssetsSend", BITCOIN, "bitcoin", "BTC", "0.5"]],
])("scanning an image of %s replaces the scanner with the right form", async (text, form) => {
  const { opened, goBack } = openScanner();
  await scan(text);
  await waitFor(() => expect(opened()).toEqual([["REPLACE", ...form]]));
  expect(goBack).not.toHaveBeenCalled();
});

test("scanning an address without a chain asks for the chain, and only the first press counts", async () => {
  const { opened } = openScanner();
  await scan(EVM);
  const row = await screen.findByRole("button", { name: "BNB Smart Chain (BSC)" });
  fireEvent.click(row);
  fireEvent.click(row);
  expect(opened()).toEqual([["REPLACE", "otherAssetsSend", EVM, "bnb-smart-chain"]]);
});

test("an unrecognized code shows an error, and its button goes back", async () => {
  const { opened, goBack } = openScanner();
  await scan("Table 12");
  await screen.findByRole("dialog", { name: "Unrecognized QR code" });
  fireEvent.click(screen.getByTestId("dialog-backdrop"));
  expect(goBack).not.toHaveBeenCalled();
  await press("Back");
  await waitFor(() => expect(goBack).toHaveBeenCalledTimes(1));
  expect(opened()).toEqual([]);
});

test.each([
  { to: `kel01207${"a1".repeat(64)}` },
  { to: `${KELV}\u202e` },
  { to: "kel1shop" },
  { recipient: "0xshop" },
])(
  "a bridge code with an address that's invalid on this network is rejected: %j",
  async (changes) => {
    const { opened, goBack } = openScanner();
    const memo = { from: KELV, to: KELV, recipient: EVM, value: "1", ...changes };
    await scan(JSON.stringify({ memo }));
    await screen.findByRole("dialog", { name: "Unsupported KELV Bridge QR code." });
    await press("OK");
    await waitFor(() => expect(goBack).toHaveBeenCalledTimes(1));
    expect(opened()).toEqual([]);
  },
);

test("the scanner stays open if the app can't use the camera or the photos, or if the user picks no image", async () => {
  askForCamera.mockResolvedValueOnce("blocked");
  const { opened } = openScanner();
  await screen.findByRole("dialog", { name: "Camera and Storage permission required" });
  await press("OK");
  readPicture.mockResolvedValueOnce(undefined);
  await press("From Album");
  askForPictures.mockResolvedValueOnce("blocked");
  await press("From Album");
  await screen.findByRole("dialog", { name: "Photo Library Access Denied" });
  await press("OK");
  await scan(KELV);
  await waitFor(() => expect(opened()).toHaveLength(1));
});

test("the camera is off while the wallet is locked or in the background", async () => {
  jest.spyOn(qrScanner, "Camera").mockReturnValue(<div data-testid="camera" />);
  askForCamera.mockResolvedValueOnce("granted");
  useAppLockStore.setState({ isLocked: false });
  openScanner();
  const isOn = () => screen.queryByTestId("camera") !== null;
  await waitFor(() => expect(isOn()).toBe(true));
  act(() => useAppLockStore.setState({ isLocked: true }));
  expect(isOn()).toBe(false);
  act(() => useAppLockStore.setState({ isLocked: false }));
  expect(isOn()).toBe(true);
  jest.spyOn(document, "visibilityState", "get").mockReturnValue("hidden");
  act(() => void document.dispatchEvent(new Event("visibilitychange")));
  expect(isOn()).toBe(false);
});
