/*
 * Checks both directions between a stack of screens and a URL path against a small route table.
 * The two are not exact inverses: screens without a path are lost, and invalid paths open home.
 */
import { urlPathOf, routesAt } from "./urls";

/**
 * One route for each kind of path: optional ids, required ids, name only, none, and the one that
 * shows as home.
 */
const ROUTES = {
  token: { path: ["id", "view"], allowsMissingIds: true },
  contact: { path: ["id", "chain"] },
  about: { path: [] },
  backup: {},
  payment: { path: "home" },
} as const;
const HOME = { name: "home" };

// For contact with only a chain, the ids are [undefined, "kelv"]. Both are dropped, since a
// required id is missing until the list is empty.
test.each([
  ["the wallet", [HOME], "/"],
  [
    "another tab",
    [{ ...HOME, state: { index: 1, routes: [{ name: "wallet" }, { name: "vexa" }] } }],
    "/vexa",
  ],
  ["a screen by its ids", [HOME, { name: "token", params: { id: "a/b ?" } }], "/token/a%2Fb%20%3F"],
  [
    "only declared parameters",
    [HOME, { name: "token", params: { id: "1", view: "all", key: "secret" } }],
    "/token/1/all",
  ],
  [
    "a placeholder for a missing id if another follows",
    [HOME, { name: "token", params: { view: "all" } }],
    "/token/-/all",
  ],
  [
    "no ids if a required one is missing",
    [HOME, { name: "contact", params: { chain: "kelv" } }],
    "/contact",
  ],
  [
    "the screen underneath if the top one has no path",
    [HOME, { name: "about" }, { name: "backup", params: { phrase: "secret" } }],
    "/about",
  ],
  ["the wallet for a payment", [HOME, { name: "about" }, { name: "payment" }], "/"],
])("the address bar shows %s", (_, places, path) => {
  expect(urlPathOf(places, ROUTES)).toBe(path);
});

// Malformed encoding decodes to an empty part, which is filtered out, so the contact path ending
// in it counts one id instead of two. The constructor path is rejected because that name is only
// inherited.
test.each([
  ["/", [HOME]],
  ["/vexa", [{ ...HOME, params: { screen: "vexa" } }]],
  ["/token/a%2Fb%20%3F", [HOME, { name: "token", params: { id: "a/b ?" } }]],
  ["/token/-/all", [HOME, { name: "token", params: { view: "all" } }]],
  ["/about/", [HOME, { name: "about", params: {} }]],
  ["/about/more", [HOME]],
  ["/contact/1/kelv", [HOME, { name: "contact", params: { id: "1", chain: "kelv" } }]],
  ["/contact/1", [HOME]],
  ["/contact/1/%E0%A4%A", [HOME]],
  ["/backup", [HOME]],
  ["/payment", [HOME]],
  ["/constructor", [HOME]],
  ["/%E0%A4%A", [HOME]],
])("a reload opens the right screens at %s", (path, places) => {
  expect(routesAt(path, ROUTES)).toEqual(places);
});
