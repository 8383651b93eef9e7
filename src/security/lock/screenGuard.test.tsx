import { render } from "@testing-library/react";
import { screenGuard } from "@/platform/screenGuard";
import { ScreenGuard } from "./ScreenGuard";

test("screenshots stay blocked until the last `ScreenGuard` is unmounted", () => {
  const setSecure = jest.spyOn(screenGuard, "setSecure");
  const view = (parts: number) => (
    <>
      {Array.from({ length: parts }, (_, index) => (
        <ScreenGuard key={index} />
      ))}
    </>
  );
  const { rerender } = render(view(2));
  rerender(view(1));
  expect(setSecure).toHaveBeenLastCalledWith(true);
  rerender(view(0));
  expect(setSecure).toHaveBeenLastCalledWith(false);
});
