// What tests ask of the network itself: to fail, to be slow, to lose an answer, and to tell what reached it.
import { z } from "zod";
import { type Call, Reply } from "./service";
import type { WeatherFault, Weather } from "./weather";

const callFilter = {
  /** The JSON-RPC method, or the HTTP verb of other calls. */
  method: z.string().optional(),
  /** A piece of the path, such as "/net/test/" or "/swap/announcements". */
  path: z.string().optional(),
};

const faultSchema = z.strictObject({
  ...callFilter,
  /** How many calls it meets; 1 when left out. */
  times: z.int().positive().default(1),
  /** Holds the answer back for so many ms. */
  delay: z.number().nonnegative().default(0),
  /** Answers in place of the service, which doesn't see the call. A text that begins as a page does is one. */
  status: z.int().min(200).max(599).optional(),
  body: z.unknown().optional(),
  /** The same, as a JSON-RPC error. */
  rpcError: z.object({ code: z.int(), message: z.string() }).optional(),
  /** The service does its work, and this answer takes the place of its own. */
  after: z.boolean().default(false),
  /** The service does its work, but the answer never arrives. */
  drop: z.boolean().default(false),
});

type CallFilter = { method?: string; path?: string };
type Fault = z.input<typeof faultSchema>;
type PlannedFault = z.output<typeof faultSchema>;

/** A call that reached the network; the status is missing while it runs and when its answer was dropped. */
type SeenCall = {
  method: string;
  path: string;
  query: Record<string, string>;
  body: unknown;
  at: string;
  status?: number;
  /** What the weather has drawn for it. */
  weather?: WeatherFault;
};

const MAX_CALLS = 10_000;

const matches = (filter: CallFilter, call: { method: string; path: string }) =>
  (filter.method === undefined || filter.method === call.method) &&
  (filter.path === undefined || call.path.includes(filter.path));

type Net = {
  weather(): Weather;
  /** With new services. */
  restart(): void;
};

export function createControl({ weather, restart }: Net) {
  let faults: PlannedFault[] = [];
  let seen: SeenCall[] = [];
  return {
    /** Plans a fault for the next calls that fit. Several faults for one call are met one after another. */
    next(fault: Fault) {
      faults.push(faultSchema.parse(fault));
    },
    /** The calls so far, oldest first. */
    calls: (filter: CallFilter = {}) => seen.filter((call) => matches(filter, call)),
    /** Forgets faults and calls, and brings every service back to a new network's state. */
    reset() {
      faults = [];
      seen = [];
      restart();
    },
    /**
     * For the network: notes a call and takes the fault planned for it, else what the weather draws. That meets only
     * calls of a kind: those of the wallet itself.
     */
    recordCall(call: Call, kind?: string): { record: SeenCall; fault?: PlannedFault } {
      const { method, path, body } = call;
      const record: SeenCall = {
        method,
        path,
        query: Object.fromEntries(call.query),
        body,
        at: new Date().toISOString(),
      };
      seen.push(record);
      if (seen.length > MAX_CALLS) seen.shift();
      const fault = faults.find((planned) => matches(planned, call));
      if (fault) {
        fault.times -= 1;
        if (fault.times === 0) faults = faults.filter((other) => other !== fault);
        return { record, fault };
      }
      record.weather = kind === undefined ? undefined : weather().nextFault(kind);
      return { record, fault: record.weather && faultSchema.parse(record.weather) };
    },
  };
}

/** The answer that a fault gives in place of the service, if it gives one. */
export function faultReply(fault: PlannedFault | undefined, call: Call): Reply | undefined {
  if (!fault) return undefined;
  if (fault.rpcError) {
    const id = (call.body as { id?: unknown } | undefined)?.id ?? null;
    return new Reply(fault.status ?? 200, { jsonrpc: "2.0", id, error: fault.rpcError });
  }
  if (fault.status === undefined && fault.body === undefined) return undefined;
  const isPage = typeof fault.body === "string" && fault.body.startsWith("<");
  return new Reply(fault.status ?? 200, fault.body, isPage ? { "content-type": "text/html" } : {});
}
