import { act, render, renderHook, screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { useState } from "react";
import { Pressable, Text } from "react-native";
import { LayerHost } from "../layer/LayerHost";
import type { ConfirmOptions } from "./confirmContext";
import { ConfirmModalProvider } from "./ConfirmModalProvider";
import { useConfirm } from "./useConfirm";
import { useLocalConfirm } from "./useLocalConfirm";

const QUESTION = { title: "Burn the tokens?", cancelText: "Keep", confirmText: "Burn" };
const NOTICE = { title: "Nothing to burn", confirmText: "OK" };

function Asker({
  options,
  confirm,
}: {
  options: ConfirmOptions;
  confirm: ReturnType<typeof useConfirm>;
}) {
  const [answers, setAnswers] = useState<boolean[]>([]);
  return (
    <>
      <Pressable
        role="button"
        onPress={() => void confirm(options).then((yes) => setAnswers((all) => [...all, yes]))}
      >
        <Text>Ask</Text>
      </Pressable>
      <Text>Answers: {answers.join(" ")}</Text>
    </>
  );
}

function AppWide({ options }: { options: ConfirmOptions }) {
  return <Asker options={options} confirm={useConfirm()} />;
}

function Local({ options }: { options: ConfirmOptions }) {
  const { confirm, confirmModal } = useLocalConfirm();
  return (
    <>
      <Asker options={options} confirm={confirm} />
      {confirmModal}
    </>
  );
}

const press = (name: string) => userEvent.click(screen.getByRole("button", { name }));
const outside = () => userEvent.click(screen.getByTestId("dialog-backdrop"));
const escape = () => userEvent.keyboard("{Escape}");

test.each([
  ["confirming a question answers yes", QUESTION, () => press("Burn"), true],
  ["declining a question answers no", QUESTION, () => press("Keep"), false],
  ["a tap outside a question answers no", QUESTION, outside, false],
  ["Escape on a question answers no", QUESTION, escape, false],
  ["a notice's button answers yes", NOTICE, () => press("OK"), true],
  ["a tap outside a notice answers yes", NOTICE, outside, true],
  ["Escape on a notice answers no", NOTICE, escape, false],
])("%s", async (_, options, wayOut, answer) => {
  render(
    <LayerHost>
      <ConfirmModalProvider>
        <AppWide options={options} />
      </ConfirmModalProvider>
    </LayerHost>,
  );
  await press("Ask");
  expect(screen.getByRole("dialog", { name: options.title })).toBeTruthy();
  await wayOut();
  expect(await screen.findByText(`Answers: ${answer}`)).toBeTruthy();
  expect(screen.queryByRole("dialog")).toBeNull();
  // The button that opened the dialog has the focus again.
  await waitFor(() => expect(document.activeElement?.textContent).toBe("Ask"));
});

test("a question replaced by a newer one counts as declined, and the newer one can still be confirmed", async () => {
  const { result } = renderHook(() => useConfirm(), {
    wrapper: ({ children }) => (
      <LayerHost>
        <ConfirmModalProvider>{children}</ConfirmModalProvider>
      </LayerHost>
    ),
  });
  const answers: Promise<boolean>[] = [];
  act(() => void answers.push(result.current(QUESTION), result.current(NOTICE)));
  const [first, second] = answers;
  await expect(first).resolves.toBe(false);
  await screen.findByRole("dialog", { name: NOTICE.title });
  await press("OK");
  await expect(second).resolves.toBe(true);
});

test("without a `ConfirmModalProvider`, `useLocalConfirm` still asks the user, and `useConfirm` answers no", async () => {
  const { unmount } = render(
    <LayerHost>
      <Local options={QUESTION} />
    </LayerHost>,
  );
  await press("Ask");
  await press("Burn");
  expect(await screen.findByText("Answers: true")).toBeTruthy();
  unmount();

  render(<AppWide options={QUESTION} />);
  await press("Ask");
  expect(await screen.findByText("Answers: false")).toBeTruthy();
});
