import {
  findVexaTokenBalance,
  getVexaAsset,
  getVexaAssetSymbol,
  getVexaTokenContract,
} from "./vexaAssets";
import type { VexaTokenBalance } from "./vexaService";

const DORU = "0x00000000000000000000000000000000000B0003";
const config = { contracts: { DORU_ADDRESS_TESTNET: DORU } };
const entry = (address: string | undefined, symbol?: string): VexaTokenBalance => ({
  token: { address, symbol },
  balance_formatted: "5",
});
const strangers = entry(`0x${"9".repeat(40)}`, "DORU");
const own = entry(DORU.toLowerCase());

test("another token with the same name never counts as the configured one", () => {
  const contract = getVexaTokenContract("DORUs", "TEST_NET_2", config);
  expect(contract).toBe(DORU);
  expect(findVexaTokenBalance([strangers, own], "DORUs", contract)).toBe(own);
  expect(findVexaTokenBalance([strangers], "DORUs", contract)).toBeUndefined();
  // Without a configured contract, only the name counts.
  expect(getVexaTokenContract("DORU", "MAIN_NET", config)).toBeUndefined();
  expect(findVexaTokenBalance([own, strangers], "DORUs", undefined)).toBe(strangers);
});

test("only the testnet uses another symbol for DORU", () => {
  const names = ["MAIN_NET", "TEST_NET_2", "Home"].map((mode) => getVexaAssetSymbol("DORU", mode));
  expect(names).toEqual(["DORU", "DORUs", "DORU"]);
  expect([getVexaAsset("DORUs")?.id, getVexaAsset("doru")]).toEqual(["DORU", undefined]);
});
