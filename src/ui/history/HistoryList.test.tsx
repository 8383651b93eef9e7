/*
 * Checks what `HistoryList` shows and loads in its various states. The list is rendered as the
 * only screen of a real navigator, with mocks for rendering rows, loading pages and refreshing,
 * and later states are simulated by rerendering with other props. The mocks are shared by all
 * tests, so their calls are cleared before each one.
 */
import { NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { Text } from "react-native";
import { HistoryList, type HistoryPages } from "./HistoryList";

type Payment = { id: string; amount: string };
/**
 * `pages` holds just the differences from a history that has loaded its only page without errors.
 */
type Props = { rows?: Payment[]; pages?: Partial<HistoryPages>; isOffline?: boolean };

const Stack = createNativeStackNavigator();
/**
 * Defined outside `app`, like `keyOf` and `timeOf`, so that a rerender passes the same functions.
 * With new ones, every row would render again.
 */
const renderRow = jest.fn(({ amount }: Payment) => <Text>{amount}</Text>);
const onRefresh = jest.fn(() => Promise.resolve());
const fetchNextPage = jest.fn();
const keyOf = ({ id }: Payment) => id;
const timeOf = () => undefined;

const app = ({ rows = [], pages, isOffline }: Props) => (
  <NavigationContainer>
    <Stack.Navigator screenOptions={{ headerShown: false }}>
      <Stack.Screen name="history">
        {() => (
          <HistoryList
            rows={rows}
            keyOf={keyOf}
            timeOf={timeOf}
            renderRow={renderRow}
            pages={{
              hasAnswer: true,
              hasFailed: false,
              hasNextPage: false,
              isFetchingNextPage: false,
              fetchNextPage,
              ...pages,
            }}
            onRefresh={onRefresh}
            isOffline={isOffline}
          />
        )}
      </Stack.Screen>
    </Stack.Navigator>
  </NavigationContainer>
);

const EMPTY = "No Transactions Recorded Yet!";
const FAILED = "Network Connection Error";
const rows = [{ id: "a", amount: "+1" }];

// Without a height, no rows are in view.
Object.defineProperty(document.documentElement, "clientHeight", { value: 844 });
// React Native for web reads the window size again on this event, so it must follow the new
// height.
window.dispatchEvent(new Event("resize"));
// Clears the recorded calls but keeps the implementations, so `renderRow` still returns its text.
beforeEach(() => jest.clearAllMocks());

// The last column lists which of the three known texts must be visible. The others must be absent.
test.each<[string, Props, string[]]>([
  ["an empty history says so", {}, [EMPTY]],
  [
    "a history that can't be loaded shows an error",
    { pages: { hasAnswer: false, hasFailed: true } },
    [FAILED],
  ],
  ["a history that is still loading isn't called empty", { pages: { hasAnswer: false } }, []],
  [
    "a history whose next page may have rows isn't called empty",
    { pages: { hasNextPage: true } },
    [],
  ],
  ["known rows stay visible without a connection", { rows, isOffline: true }, [FAILED, "+1"]],
  [
    "known rows stay visible if a refresh fails",
    { rows, pages: { hasFailed: true } },
    [FAILED, "+1"],
  ],
])("%s", (_, props, seen) => {
  render(app(props));
  // Filtering the same array on both sides gives both results the same order, so a missing text
  // and an unexpected one each fail the test.
  expect([EMPTY, FAILED, "+1"].filter((text) => screen.queryByText(text))).toEqual(
    [EMPTY, FAILED, "+1"].filter((text) => seen.includes(text)),
  );
});

// The list is empty and has a next page, so mounting requests it. Nothing is requested while that
// fetch runs. When it ends without adding rows, a second request follows.
test("pages keep loading as long as the filter leaves no rows", () => {
  const { rerender } = render(app({ pages: { hasNextPage: true } }));
  expect(fetchNextPage).toHaveBeenCalledTimes(1);
  rerender(app({ pages: { hasNextPage: true, isFetchingNextPage: true } }));
  rerender(app({ pages: { hasNextPage: true } }));
  expect(fetchNextPage).toHaveBeenCalledTimes(2);
});

// Being offline with known rows is what puts the Retry button on the screen.
test("a new transaction doesn't rerender the other rows, and Retry refreshes the history", async () => {
  const { rerender } = render(app({ rows, isOffline: true }));
  renderRow.mockClear();
  // Every response is parsed into new objects, even for rows that haven't changed.
  rerender(app({ rows: [{ id: "b", amount: "+2" }, { ...rows[0]! }], isOffline: true }));
  // Row "a" arrives as an equal copy, so only "b" may be rendered.
  expect(renderRow.mock.calls).toEqual([[{ id: "b", amount: "+2" }]]);
  await userEvent.click(screen.getByRole("button", { name: "Retry" }));
  expect(onRefresh).toHaveBeenCalledTimes(1);
});
