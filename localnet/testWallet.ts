// A minimal wallet for tests: an account that calls the node as the app does, without the app around it.
import type { LocalNetwork } from "./network";

type Json = Record<string, unknown>;
/** Whatever the node returns. Each test knows what it requested. */
// oxlint-disable-next-line typescript/no-explicit-any
type Result = any;

/** An error response from the node. */
class NodeError extends Error {
  /**
   * Keeps the node's numeric code beside the message, so that a test can check it without parsing
   * text.
   */
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message);
  }
}

/**
 * Sends one JSON-RPC call per request, so the constant id is enough. The network is part of the
 * URL, and the caller's headers come last, so they can replace the default ones.
 */
export async function callNode(
  { origin }: Pick<LocalNetwork, "origin">,
  method: string,
  params: Json,
  { network = "main", path = "node/v1/", headers = {} as Record<string, string> } = {},
): Promise<Result> {
  const answer = await fetch(`${origin}/net/${network}/${path}`, {
    method: "POST",
    headers: { "content-type": "application/json", "x-api-key": "quartzkey", ...headers },
    body: JSON.stringify({ jsonrpc: "2.0", id: 1, method, params }),
  });
  // The HTTP status isn't checked: an error response with a JSON body still becomes a NodeError
  // below, while a body that isn't JSON makes this line throw.
  const body = (await answer.json()) as {
    result?: Result;
    error?: { code: number; message: string };
  };
  if (body.error) throw new NodeError(body.error.code, body.error.message);
  return body.result;
}

type Options = {
  network?: "main" | "test" | "third";
  privacyLevel?: "pseudonym" | "fullprivacy";
  mnemonic?: string[];
};

export type TestWallet = Awaited<ReturnType<typeof createTestWallet>>;

/** Registers a new account, or the one with the given recovery phrase. */
export async function createTestWallet(
  net: Pick<LocalNetwork, "origin">,
  { network = "main", privacyLevel = "pseudonym", mnemonic }: Options = {},
) {
  // Used directly only to generate the keys, when there is no detectorRootKey yet. Later calls go
  // through call, which adds it.
  const callMethod = (method: string, params: Json = {}): Promise<Result> =>
    callNode(net, method, { privacyLevel, ...params }, { network });
  // Without a phrase, mnemonic is undefined, and JSON.stringify leaves it out of the request.
  const keys = await callMethod(mnemonic ? "kelvsnp_generateFromMnemonic" : "kelvsnp_generate", {
    includeFullPrivacyAddress: privacyLevel === "fullprivacy",
    mnemonic,
  });
  const { detectorRootKey, spendKeyRootSeed, serialNumberRootSeed } = keys;
  const { valueRootSeed, valueRootSeedNvt, address } = keys;
  // The address fields spell the levels differently from the privacyLevel parameter: "pseudonym"
  // reads pseudonymCTShort, and "fullprivacy" reads fullPrivacyShort.
  const level = privacyLevel === "fullprivacy" ? "fullPrivacy" : "pseudonymCT";
  const shortAddress: string = address[`${level}Short`];
  const call = (method: string, params: Json = {}) =>
    callMethod(method, { detectorRootKey, ...params });
  // Awaited before the wallet is returned, so none of its methods can run ahead of the
  // registration.
  await call("kelvsnp_onBoarding", {
    serialNumberRootSeed,
    valueRootSeed,
    valueRootSeedNvt,
    isBrandNewAccount: mnemonic === undefined,
  });

  // The fee and the automatic choice of inputs are defaults for kelvsnp_txMake alone; other
  // methods get minConfirmations 0 instead. Params come last and can override each default.
  const make = (params: Json, method = "kelvsnp_txMake") =>
    call(method, {
      changeAddress: shortAddress,
      unsignedTransactionDataFormat: "ref",
      ...(method === "kelvsnp_txMake"
        ? { makeUnsigned: true, fee: "200000", utxoPolicy: { mode: "auto" } }
        : { minConfirmations: 0 }),
      ...params,
    });
  // Adds the spending key to what make returned. The "ref" format for unsigned data has to agree
  // with the one make asked for, and the signed format with the one send states.
  const sign = (made: Json, params: Json = {}) =>
    call("kelvsnp_txSign", {
      ...made,
      spendKeyRootSeed,
      unsignedTransactionDataFormat: "ref",
      signedTransactionDataFormat: "ref",
      ...params,
    });
  const send = (signed: Json) =>
    call("kelvsnp_txSend", { ...signed, signedTransactionDataFormat: "ref" });

  return {
    keys,
    shortAddress,
    longAddress: address[level] as string,
    call,
    make,
    sign,
    send,
    status: () => call("kelvsnp_status"),
    token: (identifier: string) => call("kelvsnp_nvtView", { identifier, minConfirmations: 0 }),
    // Each step's response is spread into the next request, so the order make, sign, send is
    // fixed, and an error in one step stops the rest.
    run: async (params: Json, method?: string): Promise<{ txid: string; timestamp: number }> =>
      send(await sign(await make(params, method))),
    pay: async (recipient: string, amount: string, more: Json = {}) =>
      send(await sign(await make({ recipients: [{ recipient, amount }], ...more }))),
    // Collects the rows of all pages, in the order they arrive. Params must not contain
    // pivotBlockHeight, as it would replace the loop's own value and request the same page again.
    history: async (params: Json = { countThreshold: 100 }): Promise<Json[]> => {
      const rows: Json[] = [];
      for (let pivotBlockHeight = -1; ;) {
        const page = await call("kelvsnp_transactionHistory", { pivotBlockHeight, ...params });
        rows.push(...page.transactions);
        // A next pivot equal to the current one marks the last page. Otherwise the next request
        // starts two below it: 120 leads to 118.
        if (page.nextPivotBlockHeight === page.pivotBlockHeight) return rows;
        pivotBlockHeight = page.nextPivotBlockHeight - 2;
      }
    },
  };
}
