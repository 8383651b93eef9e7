// The local network: the wallet's outside services in one process. Most are behind the app's own origin, so that
// browsers need no cross-origin rules. Each file of services/ is one service. Tests run commands under /net/_control:
// POST next, POST reset, GET calls, and POST <service>/<command>. The next port is for the outside world: other
// people's pages, which must not share the wallet's origin.
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { WebSocketServer } from "ws";
import { prettifyError, ZodError } from "zod";
import { redactSensitive } from "../src/base/log/redactSensitive";
import type { AppServer } from "./app";
import { createControl, faultReply } from "./control";
import { ChainError } from "./mainChain/chainError";
import { createServices, type Route, type Services } from "./createServices";
import { type Call, Reply } from "./service";

type Options = {
  /**
   * 0 picks free ports. Otherwise the outside world gets the next port, so that saved URLs still work after a restart.
   */
  port?: number;
  /** The folder for the services' state. Without it, they forget everything at the end. */
  state?: string;
  app?: AppServer;
};

const CONTROL = "/net/_control/";
const MAX_BODY_BYTES = 32 * 1024 * 1024;

async function readBytes(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    length += chunk.length;
    if (length > MAX_BODY_BYTES) throw new Reply(413, { error: "The request is too long." });
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function parseBody(raw: Buffer): unknown {
  const text = raw.toString("utf8");
  if (text === "") return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

async function readCall(request: IncomingMessage, url: URL): Promise<Call> {
  const raw = await readBytes(request);
  const hasFiles = request.headers["content-type"]?.startsWith("multipart/form-data");
  const body = hasFiles ? undefined : parseBody(raw);
  const verb = request.method ?? "GET";
  const rpcMethod = (body as { method?: unknown } | null | undefined)?.method;
  return {
    method: typeof rpcMethod === "string" ? rpcMethod : verb,
    verb,
    path: url.pathname,
    params: {},
    query: url.searchParams,
    headers: request.headers as Call["headers"],
    body,
    raw,
    origin: url.origin,
  };
}

function send(response: ServerResponse, { status, body, headers }: Reply) {
  const raw = "content-type" in headers && (typeof body === "string" || Buffer.isBuffer(body));
  response.writeHead(status, { "content-type": "application/json", ...headers });
  response.end(raw ? body : body === undefined ? undefined : JSON.stringify(body));
}

async function replyOf(answer: () => unknown, { isOver }: Services): Promise<Reply> {
  try {
    const result = await answer();
    return result instanceof Reply ? result : new Reply(200, result);
  } catch (error) {
    if (error instanceof Reply) return error;
    if (error instanceof ZodError) return new Reply(400, { error: prettifyError(error) });
    if (error instanceof ChainError) return new Reply(400, { error: error.message });
    // Calls that were interrupted by a reset or by the network's end are expected to fail.
    if (!isOver()) console.error("[local network]", error);
    return new Reply(500, { error: String(error) });
  }
}

/**
 * Only this machine's own pages and tools can run commands. Any page in the browser can send requests here, and any
 * domain can be made to point to this machine.
 */
function canRunCommands({ headers: { host = "", origin } }: IncomingMessage): boolean {
  const isThisMachine = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/i.test(host);
  return isThisMachine && (origin === undefined || origin === `http://${host}`);
}

/** Whether the wallet's own code sent the request, not a test or a page of a service. Loading a page doesn't count. */
const isFromWallet = ({ headers }: IncomingMessage) =>
  headers["sec-fetch-dest"] === "empty" && !headers.referer?.includes("/net/");

/** Besides the outside world's own pages, only the wallet's pages may read its responses. */
const corsHeaders = (origin: string, { headers }: IncomingMessage) => ({
  "access-control-allow-origin": origin,
  "access-control-allow-methods": "GET, POST, PUT, DELETE",
  "access-control-allow-headers": headers["access-control-request-headers"] ?? "content-type",
  "access-control-expose-headers": "retry-after",
  vary: "origin",
});

/** Listens on this machine only, since the services don't check who's calling. */
async function listen(server: Server, port: number): Promise<string> {
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject).listen(port, "127.0.0.1", resolve);
  });
  // The name, not the IP address, since browsers don't support passkeys on IP addresses.
  return `http://localhost:${(server.address() as AddressInfo).port}`;
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export async function startLocalNetwork({ port = 0, state: folder, app }: Options = {}) {
  const socketServer = new WebSocketServer({ noServer: true });
  let origin = "";
  let outsideOrigin = "";
  const closeSockets = () => {
    for (const socket of socketServer.clients) {
      // Otherwise messages that have already arrived would still be handled.
      socket.removeAllListeners("message");
      socket.terminate();
    }
  };
  const startServices = () =>
    createServices(folder, { origin: () => origin, outsideOrigin: () => outsideOrigin });
  let services = startServices();
  const { recordCall, ...control } = createControl({
    weather: () => services.weather,
    restart: () => {
      closeSockets();
      services.remove();
      services = startServices();
    },
  });

  const runCommand = ({ method, path, query, body }: Call, { commands }: Services): unknown => {
    const [service = "", command = ""] = path.slice(CONTROL.length).split("/");
    if (method === "GET" && service === "calls") {
      // The wallet sends recovery phrases and keys to its node, so the calls contain them.
      return control.calls(Object.fromEntries(query)).map(redactSensitive);
    }
    if (method === "POST" && service === "next") return control.next(body as never);
    if (method === "POST" && service === "reset") return control.reset();
    const offered = (commands as Record<string, Record<string, unknown> | void>)[service] ?? {};
    const run = Object.hasOwn(offered, command) ? offered[command] : undefined;
    if (method !== "POST" || typeof run !== "function") {
      return new Reply(404, { error: `There is no command "${method} ${path}".` });
    }
    return run(body);
  };

  const serve = async (
    { route, opened }: { route: Route | undefined; opened: Services },
    call: Call,
    response: ServerResponse,
    { kind, rules }: { kind?: string; rules?: Record<string, string> },
  ) => {
    const { record, fault } = recordCall(call, kind);
    const answer = () =>
      route
        ? route.answer(call)
        : new Reply(404, { error: `The local network has no service at ${call.path}.` });
    const planned = faultReply(fault, call);
    const done = planned && !fault?.after ? planned : await replyOf(answer, opened);
    const reply = planned ?? done;
    if (fault) await wait(fault.delay);
    if (fault?.drop) {
      // Send something first: if a connection closes without any response, browsers repeat the request on their own.
      response.socket?.end("lost");
      return;
    }
    record.status = reply.status;
    send(response, new Reply(reply.status, reply.body, { ...rules, ...reply.headers }));
  };

  const urlOf = ({ url = "/", headers }: IncomingMessage) =>
    new URL(url, `http://${headers.host ?? "localhost"}`);

  const handle = async (request: IncomingMessage, response: ServerResponse) => {
    // A frame that's redirected to the wallet's origin would run with the wallet's rights.
    response.setHeader("x-frame-options", "DENY");
    const url = urlOf(request);
    const { pathname } = url;
    // Keep these services, since a reset may come before the whole request has arrived.
    const opened = services;
    const route = opened.route(request, pathname);
    if (!route && !pathname.startsWith("/net/")) {
      if (app) app.serve(request, response, pathname);
      else send(response, new Reply(404));
      return;
    }
    const call = await readCall(request, url);
    if (pathname.startsWith(CONTROL)) {
      if (!canRunCommands(request))
        throw new Reply(403, { error: "Only this machine can run commands." });
      // A `method` in a command's body is a JSON-RPC method to match. The command itself isn't a JSON-RPC call.
      const command = { ...call, method: request.method ?? "GET" };
      send(response, await replyOf(() => runCommand(command, opened), opened));
      return;
    }
    call.params = { ...route?.path.exec(pathname)?.groups };
    const kind = route && isFromWallet(request) ? `${route.pattern} ${call.method}` : undefined;
    await serve({ route, opened }, call, response, { kind });
  };

  const handleOutside = async (request: IncomingMessage, response: ServerResponse) => {
    const rules = corsHeaders(origin, request);
    if (request.method === "OPTIONS") {
      send(response, new Reply(204, undefined, rules));
      return;
    }
    const url = urlOf(request);
    const opened = services;
    const route = opened.outsideRoute(request, url.pathname);
    const call = await readCall(request, url);
    call.params = { ...route?.path.exec(url.pathname)?.groups };
    await serve({ route, opened }, call, response, { rules });
  };

  const serverOf = (answer: typeof handle) =>
    // In tests, the client runs in this process. If the process was busy for longer than the timeout, the server would
    // close a connection just as `fetch` sends the next request over it.
    createServer({ keepAliveTimeout: 0 }, (request, response) => {
      answer(request, response).catch((error: unknown) => {
        if (!response.headersSent) send(response, error instanceof Reply ? error : new Reply(400));
        else response.destroy();
      });
    });
  const server = serverOf(handle);
  const outsideServer = serverOf(handleOutside);
  server.on("upgrade", (request, socket, head) => {
    const url = urlOf(request);
    if (url.pathname.startsWith("/net/")) {
      const acceptSocket = services.socketAt(url)?.(url);
      if (acceptSocket) socketServer.handleUpgrade(request, socket, head, acceptSocket);
      else socket.destroy();
    } else if (app?.upgrade) app.upgrade(request, socket, head);
    else socket.destroy();
  });
  origin = await listen(server, port);
  outsideOrigin = await listen(outsideServer, port && port + 1).catch((error: unknown) => {
    server.close();
    throw error;
  });

  return {
    origin,
    outsideOrigin,
    /**
     * After a reset, read a service's commands from here again. The ones read before belong to a service that has
     * ended.
     */
    control: new Proxy(control as typeof control & Services["commands"], {
      get: (own, name) => Reflect.get(name in own ? own : services.commands, name) as unknown,
    }),
    close: async () => {
      closeSockets();
      services.end();
      const closed = [server, outsideServer].map((one) => {
        const end = new Promise((resolve) => one.close(resolve));
        one.closeAllConnections();
        return end;
      });
      await Promise.all(closed);
    },
  };
}

export type LocalNetwork = Awaited<ReturnType<typeof startLocalNetwork>>;
