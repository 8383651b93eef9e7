import { act, fireEvent, render, screen } from "@testing-library/react";
import { createRef } from "react";
import { WebPage } from "./";
import type { WebPageHandle } from "./types";

const origin = "https://shop.example";
const url = `${origin}/`;

test("a failed reload is noticed even if the page had sent its greeting before", async () => {
  jest.useFakeTimers();
  const ref = createRef<WebPageHandle>();
  const [onLoaded, onFailed, ignore] = [jest.fn(), jest.fn(), () => undefined];
  const bridge = { origin, script: "", onMessage: ignore, onNavigate: ignore, onLost: ignore };
  render(<WebPage ref={ref} title="Shop" rights="" {...{ url, bridge, onLoaded, onFailed }} />);
  await act(async () => undefined);
  const frame = () => screen.getByTitle<HTMLIFrameElement>("Shop");

  const data = { norvane: "greeting", address: url };
  const source = frame().contentWindow;
  window.dispatchEvent(new MessageEvent("message", { data, origin, source }));
  await act(async () => ref.current?.reload());
  fireEvent.load(frame());
  act(() => jest.advanceTimersByTime(3000));
  expect(onLoaded).not.toHaveBeenCalled();
  expect(onFailed).toHaveBeenCalledTimes(1);
});
