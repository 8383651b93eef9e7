// Commands for the network itself: they plan failures, delays, and lost responses, and list the calls it received.
import { z } from "zod";
import { type Call, Reply } from "./service";
import type { WeatherFault, Weather } from "./weather";

const callFilter = {
  /** The JSON-RPC method, or the HTTP verb of other calls. */
  method: z.string().optional(),
  /** Part of the path, such as "/net/test/" or "/swap/announcements". */
  path: z.string().optional(),
};

const faultSchema = z.strictObject({
  ...callFilter,
  /** How many calls the fault affects. */
  times: z.int().positive().default(1),
  /** Delays the response, in ms. */
  delay: z.number().nonnegative().default(0),
  /**
   * `status` and `body` replace the service's response. Unless `after` is set, the service doesn't see the call. A body
   * that starts with "<" is sent as HTML.
   */
  status: z.int().min(200).max(599).optional(),
  body: z.unknown().optional(),
  /** Replaces the response in the same way, with this JSON-RPC error. */
  rpcError: z.object({ code: z.int(), message: z.string() }).optional(),
  /** Lets the service do its work first, and then replaces its response. */
  after: z.boolean().default(false),
  /**
   * Breaks the connection instead of responding. The service still does its work, unless there's a planned response
   * without `after`.
   */
  drop: z.boolean().default(false),
});

type CallFilter = { method?: string; path?: string };
type Fault = z.input<typeof faultSchema>;
type PlannedFault = z.output<typeof faultSchema>;

/** A call that the network received. `status` is missing while it's being handled, and if the response was dropped. */
type SeenCall = {
  method: string;
  path: string;
  query: Record<string, string>;
  body: unknown;
  at: string;
  status?: number;
  /** The fault that the weather chose for this call. */
  weather?: WeatherFault;
};

const MAX_CALLS = 10_000;

const matches = (filter: CallFilter, call: { method: string; path: string }) =>
  (filter.method === undefined || filter.method === call.method) &&
  (filter.path === undefined || call.path.includes(filter.path));

type Net = {
  weather(): Weather;
  /** Replaces all services with new ones. */
  restart(): void;
};

export function createControl({ weather, restart }: Net) {
  let faults: PlannedFault[] = [];
  let seen: SeenCall[] = [];
  return {
    /**
     * Plans a fault for the next matching calls. If several faults match a call, only the one planned first applies.
     */
    next(fault: Fault) {
      faults.push(faultSchema.parse(fault));
    },
    /** Oldest first. */
    calls: (filter: CallFilter = {}) => seen.filter((call) => matches(filter, call)),
    /** Forgets faults and calls, and resets every service to its initial state. */
    reset() {
      faults = [];
      seen = [];
      restart();
    },
    /**
     * Called by the network: records a call and returns the fault planned for it, or else the weather's. The weather
     * only affects calls with a `kind`, which are the wallet's own.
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

/** The planned response that replaces the service's own, if there is one. */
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
