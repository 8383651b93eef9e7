// Tests the phone's implementation.
import { Alert } from "react-native";

test("on Android, an alert replaced by the next one still calls `onClose`", () => {
  const alert = jest.spyOn(Alert, "alert").mockReturnValue();
  const { systemAlert } = require("./index.ts");
  const onClose = jest.fn();
  systemAlert.show({ message: "First", onClose });
  alert.mock.calls[0]?.[3]?.onDismiss?.();
  expect(onClose).toHaveBeenCalledTimes(1);
});
