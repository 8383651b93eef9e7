// Serves the app itself: the built one from memory, or Metro's during development.
import { readdirSync, readFileSync } from "node:fs";
import { type IncomingMessage, request as sendRequest, type ServerResponse } from "node:http";
import { connect } from "node:net";
import path from "node:path";
import type { Duplex } from "node:stream";
import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";

export type AppServer = {
  serve(request: IncomingMessage, response: ServerResponse, pathname: string): void;
  upgrade?(request: IncomingMessage, socket: Duplex, head: Buffer): void;
};

const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".webp": "image/webp",
  ".ico": "image/x-icon",
  ".ttf": "font/ttf",
  ".woff2": "font/woff2",
  ".wasm": "application/wasm",
  ".webmanifest": "application/manifest+json",
};
const ALREADY_COMPRESSED = /\.(png|jpg|webp|woff2)$/;
/** Names with a hash of the file's content, so the file behind such a name never changes. */
const HASHED = /[.-][0-9a-f]{32}\./;

/** The app itself shows this page in a frame. */
const FRAMED = "/foreignPage.html";

/** Other sites must not show the wallet in a frame, where they could trick users into clicking on it. */
const frameOptionsOf = (pathname: string) => (pathname === FRAMED ? "SAMEORIGIN" : "DENY");

const compress = {
  br: (bytes: Buffer) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: (bytes: Buffer) => promisify(gzip)(bytes),
};

type AppFile = { bytes: Buffer; packed: Partial<Record<keyof typeof compress, Promise<Buffer>>> };

/**
 * Serves the built app from a folder. The folder is read once, so that open pages can still load the rest of their
 * files while the next build replaces it.
 */
export function builtApp(folder: string): AppServer {
  const files = new Map<string, AppFile>();
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = path.join(entry.parentPath, entry.name);
    const name = `/${path.relative(folder, file).split(path.sep).join("/")}`;
    files.set(name, { bytes: readFileSync(file), packed: {} });
  }

  const serveFile = async (
    request: IncomingMessage,
    response: ServerResponse,
    pathname: string,
  ) => {
    // A missing file must fail with status 404, not return the app's page.
    const isPage = path.extname(pathname) === "";
    const name = isPage ? "/index.html" : decodeURIComponent(pathname);
    const file = files.get(name);
    if (!file || (request.method !== "GET" && request.method !== "HEAD")) {
      response.writeHead(file ? 405 : 404).end();
      return;
    }
    const accepted = String(request.headers["accept-encoding"] ?? "");
    const encoding = ALREADY_COMPRESSED.test(name)
      ? undefined
      : (["br", "gzip"] as const).find((known) => accepted.includes(known));
    const bytes = encoding
      ? await (file.packed[encoding] ??= compress[encoding](file.bytes))
      : file.bytes;
    response.writeHead(200, {
      "content-type": TYPES[path.extname(name)] ?? "application/octet-stream",
      "content-length": bytes.length,
      "cache-control": HASHED.test(name) ? "public, max-age=31536000, immutable" : "no-cache",
      "x-content-type-options": "nosniff",
      "x-frame-options": frameOptionsOf(name),
      vary: "accept-encoding",
      ...(encoding && { "content-encoding": encoding }),
    });
    response.end(request.method === "HEAD" ? undefined : bytes);
  };

  return {
    serve: (request, response, pathname) => {
      serveFile(request, response, pathname).catch(() => response.writeHead(400).end());
    },
  };
}

/** Metro's development server on another port, including its hot-reload sockets. */
export function devServerApp(port: number): AppServer {
  return {
    serve(request, response, pathname) {
      const { url: path, method, headers } = request;
      const proxyRequest = sendRequest(
        { host: "localhost", port, path, method, headers },
        (answer) => {
          const rules = { "x-frame-options": frameOptionsOf(pathname) };
          response.writeHead(answer.statusCode ?? 502, { ...answer.headers, ...rules });
          answer.pipe(response);
        },
      );
      proxyRequest.on("error", () => {
        if (!response.headersSent) response.writeHead(502);
        response.end("Metro, which bundles the app, isn't responding yet. Reload in a moment.");
      });
      request.pipe(proxyRequest);
    },
    upgrade(request, socket, head) {
      const metro = connect(port, "localhost", () => {
        const lines = request.rawHeaders.flatMap((name, index, all) =>
          index % 2 === 0 ? [`${name}: ${all[index + 1]}`] : [],
        );
        metro.write([`GET ${request.url} HTTP/1.1`, ...lines, "", ""].join("\r\n"));
        metro.write(head);
        metro.pipe(socket).pipe(metro);
      });
      metro.on("error", () => socket.destroy());
      socket.on("error", () => metro.destroy());
    },
  };
}
