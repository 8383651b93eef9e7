/*
 * Plays the list's part for the hook: reports heights and toggles `isFetching` as if a page were
 * loading.
 */
import { renderHook } from "@testing-library/react";
import type { LayoutChangeEvent } from "react-native";
import { useFillPagedList } from "./useFillPagedList";

const layout = (height: number) => ({ nativeEvent: { layout: { height } } }) as LayoutChangeEvent;

test("pages are loaded until they fill the list, but not after one that adds nothing", () => {
  const fetchPage = jest.fn();
  const { result, rerender } = renderHook(
    ({ isFetching }) => useFillPagedList(true, isFetching, fetchPage),
    { initialProps: { isFetching: false } },
  );
  const arrives = (height: number) => {
    rerender({ isFetching: true });
    // Only stored while fetching; the check follows once `isFetching` turns false.
    result.current.onContentSizeChange(390, height);
    rerender({ isFetching: false });
  };
  result.current.onLayout(layout(700));
  result.current.onContentSizeChange(390, 600);
  expect(fetchPage).toHaveBeenCalledTimes(1);
  arrives(600);
  expect(fetchPage).toHaveBeenCalledTimes(1);
  // 708 is just within the tolerance of 8 above the viewport's 700, so another page is requested,
  // while 709 is past it.
  arrives(708);
  expect(fetchPage).toHaveBeenCalledTimes(2);
  arrives(709);
  expect(fetchPage).toHaveBeenCalledTimes(2);
});
