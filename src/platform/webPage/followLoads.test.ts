import { followLoads } from "./followLoads";

const PAGE = "https://shop.example/order";
const OTHER = "https://shop.example/thanks";

type Loads = ReturnType<typeof followLoads>;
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
/** After `reload`, or with another address. */
const begin: Happening = (loads) => loads.begin();

const GOOD = [start(true), end(), whole];
const FAILURE = [end(), error];
const AFTER_FAILURE = [start(false), whole];
const REFUSED = [httpError, start(true), end(), whole];

// In the order in which Android's web view tells them.
test.each<[string, Happening[], string[]]>([
  ["a good load", GOOD, ["loading", "loaded"]],
  ["a failed load", [...FAILURE, ...AFTER_FAILURE], ["loaded", "failed"]],
  [
    "another try at the moment of the failure",
    [...FAILURE, begin, ...AFTER_FAILURE, ...GOOD],
    ["loaded", "failed", "loading", "loaded"],
  ],
  ["a load that the server refuses", REFUSED, ["failed"]],
  [
    "a script's change of the address",
    [...GOOD, start(false, OTHER), whole],
    ["loading", "loaded"],
  ],
  [
    "a script's change that looks like a load",
    [...GOOD, start(true, OTHER), whole],
    ["loading", "loaded", "loading", "loaded"],
  ],
  ["another try after a refusal", [...REFUSED, begin, ...GOOD], ["failed", "loading", "loaded"]],
  [
    "the way back to a page that was refused",
    [...REFUSED, start(true, OTHER), end(OTHER), whole, ...GOOD],
    ["failed", "loading", "loaded", "loading", "loaded"],
  ],
])("%s is told as what it is", (_, happenings, told) => {
  const heard: string[] = [];
  const loads = followLoads();
  const events = loads.events({
    onLoading: () => heard.push("loading"),
    onLoaded: () => heard.push("loaded"),
    onFailed: () => heard.push("failed"),
  });
  for (const happen of happenings) happen(loads, events);
  expect(heard).toEqual(told);
});
