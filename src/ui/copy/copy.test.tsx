import { render, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useToastStore } from "@/base/toast/toast";
import { SummaryRow } from "../summary/SummaryRow";
import { CopyButton } from "./CopyButton";

const ADDRESS = "kel012061f8c3b7d9ae0442";

const writeText = jest.fn<Promise<void>, [string]>();
beforeEach(() => {
  Object.defineProperty(navigator, "clipboard", { configurable: true, value: { writeText } });
});

test('if the browser refuses to copy, the user sees an error and not "Copied!"', async () => {
  writeText.mockRejectedValue(new Error("NotAllowedError"));
  render(<CopyButton value={ADDRESS} />);
  await userEvent.click(screen.getByRole("button", { name: "Copy" }));
  await waitFor(() => expect(useToastStore.getState().current?.type).toBe("error"));
  expect(screen.queryByRole("button", { name: "Copied!" })).toBeNull();
});

test('copying a shortened address copies all of it, and the button says "Copied!" for a while', async () => {
  writeText.mockResolvedValue();
  render(<SummaryRow label="Recipient" value="kel0...0442" copyValue={ADDRESS} />);
  await userEvent.click(screen.getByRole("button", { name: /^Copy/ }));
  await screen.findByRole("button", { name: /^Copied!/ });
  expect(writeText).toHaveBeenLastCalledWith(ADDRESS);
  await screen.findByRole("button", { name: /^Copy / });
});
