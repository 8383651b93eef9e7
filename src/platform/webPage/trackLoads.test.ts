import { trackLoads } from "./trackLoads";

const PAGE = "https://shop.example/order";
const OTHER = "https://shop.example/thanks";

type Loads = ReturnType<typeof trackLoads>;
type Happening = (loads: Loads, events: ReturnType<Loads["events"]>) => unknown;

const start =
  (loading: boolean, url = PAGE): Happening =>
  (_, events) =>
    events.onLoadStart({ nativeEvent: { url, loading } });
const end =
  (url = PAGE): Happening =>
  (_, events) =>
    events.onLoad({ nativeEvent: { url } });
const whole: Happening = (_, events) => events.onLoadProgress({ nativeEvent: { progress: 1 } });
const error: Happening = (_, events) => events.onError({ nativeEvent: { url: PAGE } });
const httpError: Happening = (_, events) => events.onHttpError({ nativeEvent: { url: PAGE } });
/** The app reloads the page or opens another URL. */
const begin: Happening = (loads) => loads.begin();

const GOOD = [start(true), end(), whole];
const FAILURE = [end(), error];
const AFTER_FAILURE = [start(false), whole];
const HTTP_ERROR = [httpError, start(true), end(), whole];

// Each case lists its events in the order in which Android's web view reports them.
test.each<[string, Happening[], string[]]>([
  ["a good load", GOOD, ["loading", "loaded"]],
  ["a failed load", [...FAILURE, ...AFTER_FAILURE], ["loaded", "failed"]],
  [
    "a retry at the moment of the failure",
    [...FAILURE, begin, ...AFTER_FAILURE, ...GOOD],
    ["loaded", "failed", "loading", "loaded"],
  ],
  ["a load that ends in an HTTP error", HTTP_ERROR, ["failed"]],
  ["a URL changed by a script", [...GOOD, start(false, OTHER), whole], ["loading", "loaded"]],
  [
    "a URL change that looks like a load",
    [...GOOD, start(true, OTHER), whole],
    ["loading", "loaded", "loading", "loaded"],
  ],
  ["a retry after an HTTP error", [...HTTP_ERROR, begin, ...GOOD], ["failed", "loading", "loaded"]],
  [
    "going back to a page that had an HTTP error",
    [...HTTP_ERROR, start(true, OTHER), end(OTHER), whole, ...GOOD],
    ["failed", "loading", "loaded", "loading", "loaded"],
  ],
])("the app gets the right events for %s", (_, happenings, expectedCalls) => {
  const calls: string[] = [];
  const loads = trackLoads();
  const events = loads.events({
    onLoading: () => calls.push("loading"),
    onLoaded: () => calls.push("loaded"),
    onFailed: () => calls.push("failed"),
  });
  for (const happen of happenings) happen(loads, events);
  expect(calls).toEqual(expectedCalls);
});
