/*
 * Tests the way from a symbol, user token identifier or chain to the icon that is drawn. The
 * lookups get the configuration as an argument. The rendered icon reads it from the server
 * configuration store instead, so the last test fills the store before it renders anything.
 */
import { render, screen } from "@testing-library/react";
import type { ServerConfig } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { TokenIcon } from "./TokenIcon";
import { getTokenIconEntry, resolveTokenChain, TOKEN_ICON_REGISTRY } from "./tokenIcons";

const CONFIG: ServerConfig = {
  chainId: {
    MAIN_NET: { ethereum: 1, "bnb-smart-chain": 56, tron: 728_126_428, norvane: 0 },
    // Wrong on purpose: 1 is the ID of Ethereum's mainnet, whose tokens must not be taken for test tokens.
    TEST_NET_2: { ethereum: 1, "bnb-smart-chain": 97, tron: 97 },
  },
  DOLV_IDENTIFIER_MAINNET: "d0".repeat(32),
};

// The ID 0 is a real one and must not count as a missing chain, and "56" as a string of digits
// means the same as the number 56.
test.each([
  ["BEP20", "MAIN_NET", "bsc"],
  ["bnb-smart-chain", "MAIN_NET", "bsc"],
  ["dogecoin", "MAIN_NET", undefined],
  [56, "MAIN_NET", "bsc"],
  ["56", "MAIN_NET", "bsc"],
  [728_126_428, "MAIN_NET", "tron"],
  [0, "MAIN_NET", "norvane"],
  [56, "My network", undefined],
  [1, "TEST_NET_2", undefined],
  // Two chains have this ID.
  [97, "TEST_NET_2", undefined],
  [undefined, "MAIN_NET", undefined],
])("chain %s on the network %s resolves to %s", (chain, networkMode, expected) => {
  expect(resolveTokenChain(chain, networkMode, CONFIG)).toBe(expected);
});

test("a symbol's icon is found regardless of case and surrounding spaces, and unknown symbols have none", () => {
  expect(getTokenIconEntry(" usdt ")).toBe(TOKEN_ICON_REGISTRY.USDT);
  expect(getTokenIconEntry("DORUs")).toBe(TOKEN_ICON_REGISTRY.DORU);
  expect(getTokenIconEntry("constructor")).toBeUndefined();
  expect(getTokenIconEntry("")).toBeUndefined();
});

test("an unknown token shows a letter, a user token shows the icon for its identifier, and the badge shows the chain", () => {
  useServerConfigStore.setState({
    serverConfig: CONFIG,
    context: { networkMode: "MAIN_NET", usePreviewData: false },
  });
  // Returns what tells two icons apart: a letter chip has text, while a coin has none and is known
  // by the color of its background circle.
  const drawn = (icon: React.ReactElement) => {
    const { container, unmount } = render(icon);
    const ground = container.querySelector("circle")?.getAttribute("fill");
    const seen = container.textContent || ground;
    unmount();
    return seen;
  };
  expect(drawn(<TokenIcon symbol=" xyz" />)).toBe("X");
  expect(drawn(<TokenIcon />)).toBe("?");
  const dolv = drawn(<TokenIcon symbol="DOLV" />);
  // The identifier outweighs the symbol both ways: USDT with the dollar token's identifier looks
  // like DOLV, and DOLV with another identifier doesn't.
  expect(drawn(<TokenIcon symbol="USDT" nvtIdentifier={"d0".repeat(32)} />)).toBe(dolv);
  expect(drawn(<TokenIcon symbol="DOLV" nvtIdentifier={"ab".repeat(32)} />)).not.toBe(dolv);

  render(<TokenIcon symbol="USDT" chain={56} showChainBadge />);
  expect(screen.getByTestId("chain-badge-bsc")).toBeTruthy();
});
