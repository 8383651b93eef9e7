// The service for the layer-2 chain. It knows which main-chain account a layer-2 address belongs to, and which tokens
// an address holds. Each request goes to the service of the network mode that's current when it's sent.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { parseResponse } from "@/base/validation/parseResponse";
import {
  anything,
  count,
  decimalText,
  flag,
  listOf,
  looseRecord,
  record,
  text,
  type Infer,
  type Schema,
} from "@/base/validation/schemas";
import { getAppVersion } from "@/base/config/appVersion";
import type { PrivacyLevel } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { dynamicHttpClient, requestUrl, type HttpRequest } from "@/base/http/httpClient";
import { HttpError, type HttpResponse } from "@/base/http/httpError";
import { logRequest } from "@/base/http/requestLog";
import { redactSensitive } from "@/base/log/redactSensitive";
import { getVexaServiceBaseURL } from "@/base/network/endpoints";
import { useUserStore } from "@/user/accounts/useUserStore";

/** The error in the body of a response whose status is OK, if any. */
function serviceErrorIn(answer: HttpResponse): HttpError | undefined {
  const { error } = fieldsOf(answer.data);
  if (!error) return undefined;
  // The service's message may repeat what it was sent, including secrets.
  const message = redactSensitive(typeof error === "string" ? error : JSON.stringify(error));
  return new HttpError("ERR_BAD_RESPONSE", String(message), answer);
}

function log(request: HttpRequest, result: HttpResponse | HttpError): void {
  const { method, data: payload, networkMode } = request;
  const about = { method, url: requestUrl(request), payload, networkMode };
  if ("data" in result) logRequest(about, result);
  const failure = "data" in result ? serviceErrorIn(result) : result;
  // Without a response, there's nothing to log. Usually, the phone was just offline.
  if (failure?.response?.data === undefined) return;
  logRequest(about, failure, JSON.stringify(failure.response.data));
}

const client = dynamicHttpClient(undefined, undefined, {
  prepare: (request) => {
    const networkMode = useUserStore.getState().currentAccountNetworkMode;
    return { ...request, networkMode, baseURL: getVexaServiceBaseURL(networkMode) };
  },
  ended: log,
});

async function bodyOf(call: Promise<HttpResponse>): Promise<unknown> {
  const answer = await call;
  const serviceError = serviceErrorIn(answer);
  if (serviceError) throw serviceError;
  return answer.data;
}

const rpc = (method: string, params: object): Promise<unknown> =>
  bodyOf(client.post("/", { jsonrpc: "2.0", method, params, id: 1 }));

/**
 * Thrown if the user has switched networks since the request was prepared. It would go to the new network's service,
 * which would learn about an account on another network, including the key that reveals its balances.
 */
export class NetworkModeChangedError extends Error {
  constructor() {
    super("The network mode has changed");
  }
}

export const ifInMode = <T>(networkMode: NetworkMode, call: () => Promise<T>): Promise<T> =>
  useUserStore.getState().currentAccountNetworkMode === networkMode
    ? call()
    : Promise.reject(new NetworkModeChangedError());

/** Links a layer-2 address to the main-chain account that it belongs to. */
export type VexaOnboardingRequest = {
  kelvAddress?: string;
  vexaAddress: string;
  privacyLevel: PrivacyLevel;
  detectorRootKey: string;
  /** The account's total balance, in sub-units. */
  balance?: string;
};

export async function onBoardingApi(
  request: VexaOnboardingRequest,
  network: NetworkMode,
): Promise<void> {
  const { kelvAddress, vexaAddress, balance, privacyLevel, detectorRootKey } = request;
  await rpc("onBoarding", {
    appVersion: getAppVersion(),
    kelvaddress: kelvAddress,
    vexaaddress: vexaAddress,
    timestamp: Date.now(),
    balance,
    privacyLevel,
    detectorRootKey,
    network,
  });
}

const onBoardingStatusSchema = record({}, { result: record({}, { registered: flag }) });

export async function checkOnBoardingStatusApi(
  request: Omit<VexaOnboardingRequest, "balance">,
): Promise<{ registered: boolean }> {
  const { detectorRootKey, privacyLevel, kelvAddress, vexaAddress } = request;
  const answer = await rpc("checkOnBoarding", {
    detectorRootKey,
    privacyLevel,
    kelvaddress: kelvAddress,
    vexaaddress: vexaAddress,
  });
  return { registered: parseResponse(onBoardingStatusSchema, answer).result?.registered ?? false };
}

/** Some services send the number of decimals as a string. */
const digitsSchema: Schema<number> = (value) =>
  count(typeof value === "string" && /^\d+$/.test(value) ? Number(value) : value);

const namedTokenSchema = looseRecord({}, { symbol: text, address: text, decimals: digitsSchema });
/** If a token has neither a symbol nor an address, no one can tell which one it is. */
const tokenSchema: typeof namedTokenSchema = (value) => {
  const read = namedTokenSchema(value);
  return read?.symbol || read?.address ? read : undefined;
};
const tokenBalanceSchema = looseRecord({ token: tokenSchema }, { balance_formatted: decimalText });
export type VexaTokenBalance = Infer<typeof tokenBalanceSchema>;

const balancesSchema = record(
  {},
  { data: record({}, { balances: listOf(tokenBalanceSchema), vault_balance: anything }) },
);

export type VexaTokenBalances = { tokens: VexaTokenBalance[]; vaultBalance: unknown };

export async function fetchVexaTokenBalances({
  address,
}: {
  address: string;
}): Promise<VexaTokenBalances> {
  const answer = await bodyOf(client.get(`/api/v1/balanceOf?address=${address}`));
  const { balances: tokens = [], vault_balance } = parseResponse(balancesSchema, answer).data ?? {};
  return { tokens, vaultBalance: vault_balance || null };
}
