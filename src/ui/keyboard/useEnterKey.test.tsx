/*
 * Renders a form with one field and one button, then sends Enter twice with different key codes
 * and expects only the second to press the button.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import { TextInput, View } from "react-native";
import { Button } from "../buttons/Button";
import { useEnterKey } from "./useEnterKey";

test("Enter presses a form's main button unless it accepts a composed word", async () => {
  const pay = jest.fn();
  function Form() {
    useEnterKey();
    return (
      <View role="main">
        <TextInput />
        <Button onPress={pay}>Pay</Button>
      </View>
    );
  }
  render(<Form />);
  const pressEnter = async (keyCode: number) => {
    fireEvent.keyDown(screen.getByRole("textbox"), { key: "Enter", keyCode });
    // The hook checks the key in a timeout of its own, set earlier, so that check has run when
    // this one ends.
    await act(() => new Promise((resolve) => setTimeout(resolve)));
  };
  await pressEnter(229);
  expect(pay).not.toHaveBeenCalled();
  await pressEnter(13);
  expect(pay).toHaveBeenCalledTimes(1);
});
