import { fetchPools } from "./liquidityService";
import { parsePool } from "./pool";

const address = `0x${"a".repeat(40)}`;
const pool = {
  chain_id: "44001",
  lpa_contract: address,
  underlying_token_address: address,
  lptoken_address: address,
};

test.each([
  [6, 6],
  ["6", 6],
  [undefined, 18],
  ["six", 18],
  [6.5, 18],
])("token decimals of %p are read as %p", (lptoken_decimals, decimals) => {
  expect(parsePool({ ...pool, lptoken_decimals })).toMatchObject({
    chainId: 44_001,
    lptokenDecimals: decimals,
  });
});

test("a web page instead of the list of pools isn't mistaken for an empty list", async () => {
  const answer = jest.spyOn(globalThis, "fetch");
  answer.mockResolvedValueOnce(new Response("<html>Sign in to the Wi-Fi</html>"));
  await expect(fetchPools()).rejects.toThrow("unexpected response");
  answer.mockResolvedValueOnce(new Response("{}"));
  expect(await fetchPools()).toEqual([]);
});
