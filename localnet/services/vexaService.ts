// The layer-2 chain's companion service: it stores which main-chain account a layer-2 address belongs to, and lists an
// address's tokens.
import { z } from "zod";
import { word } from "../evm/genesis";
import { answerRpc, method } from "../jsonRpc";
import { ownerAt } from "../mainChain/schemas";
import type { Ledger } from "../mainChain/ledger";
import { accountSchema, requireAccount } from "../mainChain/node/account";
import { ChainError } from "../mainChain/chainError";
import type { ServiceContext } from "../service";

/**
 * Registers two routes for each network and returns the commands that control them. The JSON-RPC
 * route checks the parameters with a schema, then turns them into a key through `keyOf`, which
 * both of its methods share: `onBoarding` stores under that key, and `checkOnBoarding` compares
 * what's stored there. The token route doesn't use those records: it asks the layer-2 chain for
 * each genesis token's balance and puts the saved `others` in front.
 */
const BALANCE_OF = "0x70a08231";

const addressSchema = z.string().regex(/^0x[0-9a-f]{40}$/i);
/**
 * `kelvaddress` is only known to be a string here; `keyOf` compares its owner with the account.
 */
const ownedSchema = accountSchema.extend({ kelvaddress: z.string(), vexaaddress: addressSchema });
const registrationSchema = ownedSchema.extend({
  appVersion: z.string(),
  timestamp: z.int(),
  balance: z.string().regex(/^\d+$/),
  network: z.string(),
});

/** A decimal number without trailing zeros. */
function formatUnits(amount: bigint, decimals: number): string {
  // The padding leaves at least one digit before the point: 5 with 3 decimals becomes "0005", then
  // "0.005".
  const digits = String(amount).padStart(decimals + 1, "0");
  const fraction = digits.slice(-decimals).replace(/0+$/, "");
  // An empty fraction adds no point, so 2000 with 3 decimals gives "2".
  return digits.slice(0, -decimals) + (fraction && `.${fraction}`);
}

export function vexaService({ route, keep, mainChain, evmChain }: ServiceContext) {
  const owners = keep<Record<string, string>>("vexaService", () => ({}));

  const others = keep<unknown[]>("vexaService-strangers", () => []);

  /** Checks that the detector root key belongs to the account at `kelvaddress`. */
  function keyOf(ledger: Ledger, params: z.output<typeof ownedSchema>): string {
    if (requireAccount(ledger, params) !== ownerAt(ledger, params.kelvaddress)) {
      throw new ChainError("invalid", "The address is not this account's.");
    }
    // The lower case makes differently written forms of one address share a record, and the
    // network keeps the two chains' records apart.
    return `${ledger.network} ${params.vexaaddress.toLowerCase()}`;
  }

  for (const network of ["main", "test"] as const) {
    const ledger = mainChain(network);
    route(`POST /net/${network}/vexa-service/`, (call) =>
      answerRpc(call, {
        checkOnBoarding: method(ownedSchema, (params) => ({
          registered: owners.value[keyOf(ledger, params)] === params.kelvaddress,
        })),
        onBoarding: method(registrationSchema, (params) => {
          // Registering an address again replaces its earlier owner.
          owners.set({ ...owners.value, [keyOf(ledger, params)]: params.kelvaddress });
          return {};
        }),
      }),
    );

    route(`GET /net/${network}/vexa-service/api/v1/balanceOf`, async ({ query }) => {
      const holder = addressSchema.parse(query.get("address"));
      const { genesis, read } = evmChain("vexa", network);
      const balanceOf = async (token: (typeof genesis.tokens)[number]) => {
        const call = { to: token.address, data: BALANCE_OF + word(holder) };
        const balance = BigInt((await read("eth_call", [call, "latest"])) as string);
        const { address: contract, symbol, decimals } = token;
        return {
          token: { address: contract, symbol, decimals },
          balance: String(balance),
          balance_formatted: formatUnits(balance, decimals),
        };
      };
      // The balances are read in parallel but keep the order of the genesis tokens. One failed
      // read fails the whole request.
      const balances = await Promise.all(genesis.tokens.map(balanceOf));
      const held = balances.filter(({ balance }) => balance !== "0");
      // `others` skips the zero filter, so its entries appear whatever their balance.
      return { data: { balances: [...others.value, ...held] } };
    });
  }
  return {
    /** Forgets which accounts the layer-2 addresses belong to. */
    forget: () => owners.set({}),
    /** Lists these tokens for every address, before the ones it really holds. */
    list: (strangers: unknown[]) => others.set(strangers),
  };
}
