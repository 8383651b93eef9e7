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

test("a stranger's token of the same name never counts for the one that the configuration names", () => {
  const contract = getVexaTokenContract("DORUs", "TEST_NET_2", config);
  expect(contract).toBe(DORU);
  expect(findVexaTokenBalance([strangers, own], "DORUs", contract)).toBe(own);
  expect(findVexaTokenBalance([strangers], "DORUs", contract)).toBeUndefined();
  // Nobody says where this one lives.
  expect(getVexaTokenContract("DORU", "MAIN_NET", config)).toBeUndefined();
  expect(findVexaTokenBalance([own, strangers], "DORUs", undefined)).toBe(strangers);
});

test("only the first test network calls its dollars by another name", () => {
  const names = ["MAIN_NET", "TEST_NET_2", "Home"].map((mode) => getVexaAssetSymbol("DORU", mode));
  expect(names).toEqual(["DORU", "DORUs", "DORU"]);
  expect([getVexaAsset("DORUs")?.id, getVexaAsset("doru")]).toEqual(["DORU", undefined]);
});
