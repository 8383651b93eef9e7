// The sample DApp, which runs in its own page and talks to the wallet through WalletConnect.
import { SignClient } from "@walletconnect/sign-client";
import type { SessionTypes } from "@walletconnect/types";
import { getSdkError } from "@walletconnect/utils";
import encodeQR from "qr";
import {
  createPublicClient,
  encodeFunctionData,
  erc20Abi,
  formatEther,
  type Hex,
  http,
  recoverMessageAddress,
  recoverTransactionAddress,
  recoverTypedDataAddress,
  stringToHex,
} from "viem";
import { createQuietCore, silentLogger } from "../../src/walletconnect/kit/quietCore";

type Settings = {
  relayUrl: string;
  walletOrigin: string;
  /** By chain ID. `node` is the URL of the chain's node, and `token` a token contract on the chain. */
  chains: Record<string, { name: string; node?: string; token: Hex }>;
};
type Request = { method: string; params: unknown[] };

const settings = JSON.parse(document.getElementById("settings")!.textContent ?? "") as Settings;

const RECIPIENT = "0x5555555555555555555555555555555555555555";
const METHODS = [
  "eth_sendTransaction",
  "eth_signTransaction",
  "eth_sign",
  "personal_sign",
  "eth_signTypedData",
  "eth_signTypedData_v4",
  "wallet_switchEthereumChain",
];

const elementById = <Kind extends HTMLElement>(id: string) => document.getElementById(id) as Kind;
const show = (id: string, isShown: boolean) => {
  elementById(id).hidden = !isShown;
};
/** Adds a line at the top of the log. */
function log(...parts: string[]) {
  const line = document.createElement("li");
  line.textContent = parts.join(" ");
  elementById("answers").prepend(line);
}
const errorText = (failure: unknown): string =>
  (failure as { message?: string } | undefined)?.message ?? JSON.stringify(failure);

const storage = {
  getKeys: async () => Object.keys(localStorage),
  getEntries: async <T>() =>
    Object.entries(localStorage).map(([key, text]): [string, T] => [key, JSON.parse(text) as T]),
  getItem: async <T>(key: string) => {
    const text = localStorage.getItem(key);
    return text === null ? undefined : (JSON.parse(text) as T);
  },
  setItem: async (key: string, value: unknown) => localStorage.setItem(key, JSON.stringify(value)),
  removeItem: async (key: string) => localStorage.removeItem(key),
};

const chainId = () => elementById<HTMLSelectElement>("chain").value;
function nodeOf(chain: string) {
  const { node } = settings.chains[chain] ?? {};
  return node === undefined
    ? undefined
    : createPublicClient({ transport: http(node), pollingInterval: 500 });
}

/** The request that each button fills in for the connected account. */
function requests(account: string): Record<string, Request> {
  const { token = RECIPIENT } = settings.chains[chainId()] ?? {};
  const call = (functionName: "transfer" | "approve", amount: bigint) =>
    encodeFunctionData({ abi: erc20Abi, functionName, args: [RECIPIENT, amount] });
  const coins = { from: account, to: RECIPIENT, value: "0x2386f26fc10000" };
  const letter = {
    domain: { name: "Letters", version: "1", chainId: Number(chainId()) },
    primaryType: "Letter",
    types: {
      EIP712Domain: [
        { name: "name", type: "string" },
        { name: "version", type: "string" },
        { name: "chainId", type: "uint256" },
      ],
      Person: [
        { name: "name", type: "string" },
        { name: "wallet", type: "address" },
      ],
      Letter: [
        { name: "to", type: "Person[]" },
        { name: "text", type: "string" },
      ],
    },
    message: { to: [{ name: "Bob", wallet: RECIPIENT }], text: "Hello, Bob!" },
  };
  const permit = {
    domain: {
      name: "USD Coin",
      version: "2",
      chainId: Number(chainId()),
      verifyingContract: token,
    },
    primaryType: "Permit",
    types: {
      Permit: [
        "owner address",
        "spender address",
        "value uint256",
        "nonce uint256",
        "deadline uint256",
      ]
        .map((member) => member.split(" "))
        .map(([name, type]) => ({ name, type })),
    },
    message: {
      owner: account,
      spender: RECIPIENT,
      value: "5000000",
      nonce: 0,
      deadline: Math.round(Date.now() / 1000) + 3600,
    },
  };
  const hello = stringToHex("Hello from the sample DApp");
  const typed = [account, JSON.stringify(letter)];
  return {
    personal_sign: { method: "personal_sign", params: [hello, account] },
    eth_sign: { method: "eth_sign", params: [account, hello] },
    eth_signTypedData: { method: "eth_signTypedData", params: typed },
    eth_signTypedData_v4: { method: "eth_signTypedData_v4", params: typed },
    eth_signTransaction: { method: "eth_signTransaction", params: [coins] },
    eth_sendTransaction: { method: "eth_sendTransaction", params: [coins] },
    wallet_switchEthereumChain: {
      method: "wallet_switchEthereumChain",
      params: [{ chainId: `0x${Number(chainId()).toString(16)}` }],
    },
    "Token transfer": {
      method: "eth_sendTransaction",
      params: [{ from: account, to: token, data: call("transfer", 2_500_000n) }],
    },
    "Unlimited approval": {
      method: "eth_sendTransaction",
      params: [{ from: account, to: token, data: call("approve", 2n ** 256n - 1n) }],
    },
    Permit: { method: "eth_signTypedData_v4", params: [account, JSON.stringify(permit)] },
  };
}

async function signerOf({ method, params }: Request, result: unknown): Promise<string | undefined> {
  const signature = result as Hex;
  if (method === "personal_sign" || method === "eth_sign") {
    const raw = params[method === "personal_sign" ? 0 : 1] as Hex;
    return recoverMessageAddress({ message: { raw }, signature });
  }
  if (method.startsWith("eth_signTypedData")) {
    return recoverTypedDataAddress({ ...JSON.parse(params[1] as string), signature });
  }
  if (method === "eth_signTransaction") {
    return recoverTransactionAddress({ serializedTransaction: signature as never });
  }
  return undefined;
}

async function start() {
  const client = await SignClient.init({
    core: createQuietCore({
      relayUrl: settings.relayUrl,
      projectId: "0".repeat(32),
      storage: storage as never,
    }),
    metadata: {
      name: "Sample DApp",
      description: "A page of the local network",
      url: location.origin,
      icons: [`${location.origin}/net/dapp/icon.svg`],
    },
    logger: silentLogger(),
  });
  let session: SessionTypes.Struct | undefined;
  const accountOf = () => session?.namespaces.eip155?.accounts[0]?.split(":")[2] ?? "";

  async function showBalance() {
    const chain = chainId();
    const balance = await nodeOf(chain)?.getBalance({ address: accountOf() as Hex });
    const amount = balance === undefined ? "unknown" : formatEther(balance);
    if (chain === chainId()) elementById("balance").textContent = amount;
  }
  function setSession(next: SessionTypes.Struct | undefined) {
    session = next;
    show("connect", !session);
    show("session", !!session);
    elementById("account").textContent = accountOf();
    if (session) void showBalance();
  }

  async function sendRequest(request: Request) {
    const chain = chainId();
    log("Request", request.method);
    try {
      const topic = session!.topic;
      const result = await client.request({ topic, chainId: `eip155:${chain}`, request });
      log("Response", request.method, JSON.stringify(result));
      const signer = await signerOf(request, result);
      if (signer) log("Signer", signer);
      if (request.method !== "eth_sendTransaction") return;
      const receipt = await nodeOf(chain)?.waitForTransactionReceipt({ hash: result as Hex });
      log("Receipt", receipt?.status ?? "unknown", result as string);
      void showBalance();
    } catch (failure) {
      log("Failed", request.method, errorText(failure));
    }
  }
  const typedRequest = () =>
    JSON.parse(elementById<HTMLTextAreaElement>("request").value) as Request;

  elementById("new").onclick = async () => {
    const chains = Object.keys(settings.chains).map((id) => `eip155:${id}`);
    const { uri = "", approval } = await client.connect({
      optionalNamespaces: {
        eip155: { chains, methods: METHODS, events: ["accountsChanged", "chainChanged"] },
      },
    });
    const link = `norvane://wc?uri=${encodeURIComponent(uri)}`;
    elementById<HTMLTextAreaElement>("link").value =
      `${settings.walletOrigin}/walletConnect#link=${encodeURIComponent(link)}`;
    const gif = encodeQR(uri, "gif", { ecc: "medium", border: 4, scale: 6 });
    const picture = URL.createObjectURL(new Blob([new Uint8Array(gif)], { type: "image/gif" }));
    elementById<HTMLImageElement>("code").src = picture;
    elementById<HTMLAnchorElement>("save").href = picture;
    show("pairing", true);
    try {
      setSession(await approval());
    } catch (failure) {
      log("Not connected:", errorText(failure));
    }
    show("pairing", false);
  };
  elementById("end").onclick = async () => {
    await client.disconnect({ topic: session!.topic, reason: getSdkError("USER_DISCONNECTED") });
    setSession(undefined);
  };
  elementById("ask").onclick = () => void sendRequest(typedRequest());
  elementById("twice").onclick = () => {
    void sendRequest(typedRequest());
    void sendRequest(typedRequest());
  };
  const fill = (name: string) => {
    elementById<HTMLTextAreaElement>("request").value = JSON.stringify(
      requests(accountOf())[name],
      null,
      2,
    );
  };
  elementById("chain").onchange = () => void showBalance();
  for (const [id, { name }] of Object.entries(settings.chains)) {
    elementById<HTMLSelectElement>("chain").append(new Option(name, id));
  }
  elementById<HTMLSelectElement>("chain").value = "44001";
  for (const name of Object.keys(requests(RECIPIENT))) {
    const button = Object.assign(document.createElement("button"), { textContent: name });
    button.onclick = () => fill(name);
    elementById("kinds").append(button);
  }
  client.on("session_delete", () => {
    log("The wallet ended the session");
    setSession(undefined);
  });
  client.on("session_event", ({ params }) =>
    log("Event", params.event.name, JSON.stringify(params.event.data)),
  );
  setSession(client.session.getAll().at(-1));
  show("loading", false);
}

start().catch((failure: unknown) => log("The page couldn't start:", errorText(failure)));
