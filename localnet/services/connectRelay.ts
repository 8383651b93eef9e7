// A WalletConnect relay: it passes encrypted messages between wallets and DApps, and stores them for clients that are
// offline.
import { randomUUID } from "node:crypto";
import type { WebSocket } from "ws";
import { z } from "zod";
import type { ServiceContext } from "../service";

type Message = {
  id: string;
  topic: string;
  message: string;
  tag: number;
  /** In ms. */
  publishedAt: number;
  /**
   * From this time on, the message is no longer handed out to new subscribers. It stays stored
   * until the next publication clears it away.
   */
  endsAt: number;
  /** Clients that don't need the message anymore: its sender, and everyone who acknowledged it. */
  hadBy: string[];
};

/**
 * One connection, not one user: a wallet that connects twice has two clients with the same name.
 * An acknowledgement is stored by name, so it counts for both.
 */
type Client = {
  name: string;
  topics: Set<string>;
  /** The IDs of messages that were delivered but not acknowledged, by the ID of the call that delivered them. */
  unacknowledged: Map<string, string>;
  socket: WebSocket;
};

const topicSchema = z.string();
/**
 * In seconds. The default of 300 keeps a message for 5 minutes.
 */
const ttlSchema = z.number().default(300);
/**
 * Also the list of known methods: `handleMessage` rejects a name without an entry here, and the
 * type of `handlers` demands a handler for each entry.
 */
const paramsSchemas = {
  irn_subscribe: z.object({ topic: topicSchema }),
  irn_batchSubscribe: z.object({ topics: z.array(topicSchema) }),
  irn_unsubscribe: z.object({ topic: topicSchema }),
  irn_publish: z.object({
    topic: topicSchema,
    message: z.string(),
    ttl: ttlSchema,
    tag: z.number().default(0),
  }),
  wc_proposeSession: z.object({
    pairingTopic: topicSchema,
    sessionProposal: z.string(),
    ttl: ttlSchema,
  }),
  wc_approveSession: z.object({
    pairingTopic: topicSchema,
    sessionTopic: topicSchema,
    sessionProposalResponse: z.string(),
    sessionSettlementRequest: z.string(),
    ttl: ttlSchema,
  }),
};
type Params = { [Name in keyof typeof paramsSchemas]: z.output<(typeof paramsSchemas)[Name]> };

const callSchema = z.object({
  id: z.union([z.string(), z.number()]),
  method: z.string().optional(),
});
const downSchema = z.strictObject({ down: z.boolean() });
const swallowSchema = z.strictObject({ tag: z.int(), times: z.int().positive().default(1) });

/** The client's name, read from its token. The token itself is new for each connection. */
function nameIn(token: string | null): string | undefined {
  try {
    // The claims are the middle one of the token's parts, which are separated by dots. If they
    // can't be read, the name is undefined and the connection is refused.
    const [, claims = ""] = (token ?? "").split(".");
    const { iss } = JSON.parse(Buffer.from(claims, "base64url").toString("utf8")) as {
      iss?: string;
    };
    return iss;
  } catch {
    return undefined;
  }
}

let lastId = 0n;
/** A string, since a JavaScript number can't hold all 19 digits. */
function newId(): string {
  // Milliseconds times 10^6 give 19 digits: 1,700,000,000,000 becomes 1700000000000000000.
  const now = BigInt(Date.now()) * 1_000_000n;
  // A second call within the same millisecond gets the last ID plus 1, so IDs keep rising even if
  // the clock is set back.
  lastId = now > lastId ? now : lastId + 1n;
  return String(lastId);
}

export function connectRelay({
  socket: acceptSockets,
  keep,
}: Pick<ServiceContext, "socket" | "keep">) {
  const saved = keep<Message[]>("connectRelay", () => []);
  const faults = keep("connectRelay-faults", () => ({
    isDown: false,
    swallowed: {} as Record<string, number>,
  }));
  // Subscriptions live only as long as the connection. A client that returns must subscribe again,
  // and that is what brings it the stored messages.
  const clients = new Set<Client>();

  const deliver = (client: Client, { id, topic, message, tag, publishedAt }: Message) => {
    // A message can come up twice on one connection, for example if the client subscribes to a
    // topic again. It is not resent while its acknowledgement is pending.
    if ([...client.unacknowledged.values()].includes(id)) return;
    const callId = newId();
    client.unacknowledged.set(callId, id);
    const data = { topic, message, publishedAt, tag };
    const params = { id: randomUUID(), data };
    client.socket.send(
      JSON.stringify({ id: callId, jsonrpc: "2.0", method: "irn_subscription", params }),
    );
  };
  const waitingFor = ({ name }: Client, topic: string) =>
    saved.value.filter(
      (message) =>
        message.topic === topic && message.endsAt > Date.now() && !message.hadBy.includes(name),
    );
  const publish = (from: Client, { topic, message, tag, ttl }: Params["irn_publish"]) => {
    const now = Date.now();
    const published: Message = {
      id: randomUUID(),
      topic,
      message,
      tag,
      publishedAt: now,
      endsAt: now + ttl * 1000,
      hadBy: [from.name],
    };
    // The only place where messages leave the store: those past their end are dropped, whether
    // acknowledged or not.
    saved.set([...saved.value.filter(({ endsAt }) => endsAt > now), published]);
    for (const client of clients) {
      // Compares names rather than connections, so the sender's other connections don't get the
      // message either.
      if (client.name !== from.name && client.topics.has(topic)) deliver(client, published);
    }
  };
  const subscribe = (client: Client, topic: string) => {
    client.topics.add(topic);
    // The response must be sent before the stored messages.
    queueMicrotask(() => waitingFor(client, topic).forEach((message) => deliver(client, message)));
    return randomUUID();
  };

  const handlers: { [Name in keyof Params]: (client: Client, asked: Params[Name]) => unknown } = {
    irn_subscribe: (client, { topic }) => subscribe(client, topic),
    irn_batchSubscribe: (client, { topics }) => topics.map((topic) => subscribe(client, topic)),
    irn_unsubscribe: (client, { topic }) => {
      client.topics.delete(topic);
      return true;
    },
    irn_publish: (client, params) => {
      publish(client, params);
      return true;
    },
    // The proposer is subscribed to the pairing topic first, since the response of
    // `wc_approveSession` arrives there.
    wc_proposeSession: (client, { pairingTopic: topic, sessionProposal: message, ttl }) => {
      subscribe(client, topic);
      publish(client, { topic, message, ttl, tag: 1100 });
      return true;
    },
    // The response goes to the pairing topic, where the proposer listens, and the settlement to
    // the new session topic. The proposer may subscribe to that one later, as the settlement waits
    // in the store.
    wc_approveSession: (client, { pairingTopic, sessionTopic, ttl, ...messages }) => {
      subscribe(client, sessionTopic);
      const { sessionProposalResponse: response, sessionSettlementRequest: settlement } = messages;
      publish(client, { topic: pairingTopic, message: response, ttl, tag: 1101 });
      publish(client, { topic: sessionTopic, message: settlement, ttl, tag: 1102 });
      return true;
    },
  };

  // Asking uses up one drop, so call this once per message. After `swallow` with 2 times, the
  // first two calls return true and the third returns false.
  const isSwallowed = (tag: number): boolean => {
    const { [tag]: left = 0 } = faults.value.swallowed;
    if (left === 0) return false;
    const swallowed = { ...faults.value.swallowed, [tag]: left - 1 };
    faults.set({ ...faults.value, swallowed });
    return true;
  };

  // An unknown call ID yields no message ID, so no message changes.
  const acknowledge = (client: Client, callId: string) => {
    const id = client.unacknowledged.get(callId);
    client.unacknowledged.delete(callId);
    saved.set(
      saved.value.map((message) =>
        message.id === id ? { ...message, hadBy: [...message.hadBy, client.name] } : message,
      ),
    );
  };

  // Unreadable JSON or a missing ID throws, and the caller then ends the connection. An unknown
  // method or wrong parameters only get an error as the answer.
  const handleMessage = (client: Client, text: string) => {
    const body: unknown = JSON.parse(text);
    const { id, method } = callSchema.parse(body);
    // Without a method, this is the client's response to a delivery, and its ID is that of the
    // delivering call.
    if (method === undefined) return acknowledge(client, String(id));
    const reply = (answer: object) =>
      client.socket.send(JSON.stringify({ id, jsonrpc: "2.0", ...answer }));
    // `in` would also accept inherited names such as "toString".
    if (!Object.hasOwn(paramsSchemas, method)) {
      return reply({ error: { code: -32_601, message: `There is no method "${method}".` } });
    }
    const name = method as keyof Params;
    const parsed = paramsSchemas[name].safeParse((body as { params?: unknown }).params);
    if (!parsed.success) return reply({ error: { code: -32_602, message: parsed.error.message } });
    const { tag } = parsed.data as { tag?: number };
    // Dropped before its handler runs, so the message is neither stored nor answered, and the
    // sender is left waiting. Only `irn_publish` has a tag among its parameters.
    if (tag !== undefined && isSwallowed(tag)) return undefined;
    // The cast is needed because TypeScript can't see that handler and parameters were chosen by
    // the same name.
    return reply({ result: handlers[name](client, parsed.data as never) });
  };

  acceptSockets("/net/connect-relay", ({ searchParams }) => {
    const name = nameIn(searchParams.get("auth"));
    if (name === undefined || faults.value.isDown) return undefined;
    return (socket) => {
      const client: Client = { name, topics: new Set(), unacknowledged: new Map(), socket };
      clients.add(client);
      // The pending acknowledgements go with the client, so its unacknowledged messages are
      // delivered again after it reconnects and subscribes.
      socket.on("close", () => clients.delete(client));
      // Without a listener, Node.js would throw the socket's error and could end the whole
      // process.
      socket.on("error", () => socket.terminate());
      socket.on("message", (data: Buffer) => {
        try {
          handleMessage(client, data.toString("utf8"));
        } catch (error) {
          console.error("[local network]", error);
          socket.terminate();
        }
      });
    };
  });

  return {
    /** While the relay is down, no one can connect. Stored messages are kept. */
    outage(input: z.input<typeof downSchema>) {
      const { down: isDown } = downSchema.parse(input);
      // Set before the sockets are closed, so that a client that reconnects at once is already
      // refused.
      faults.set({ ...faults.value, isDown });
      if (isDown) for (const { socket } of clients) socket.terminate();
    },
    /** Drops the next messages with this tag without a response. Tag 1109 is a wallet's response to a request. */
    swallow(input: z.input<typeof swallowSchema>) {
      const { tag, times } = swallowSchema.parse(input);
      const { swallowed } = faults.value;
      // Adds to what is left from earlier calls: 1 remaining and 2 new ones make 3.
      const left = (swallowed[tag] ?? 0) + times;
      faults.set({ ...faults.value, swallowed: { ...swallowed, [tag]: left } });
    },
  };
}
