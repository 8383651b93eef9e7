import { useCurrentRouteName } from "../../navigation/useCurrentRouteName";
import { TABS } from "../../navigation/tabs";
import { UpdatePromptModal } from "./UpdatePromptModal";
import { useUpdatePrompt } from "./useUpdatePrompt";

/**
 * A forced update shows over any screen. An optional one waits for the home screen, so that it doesn't interrupt a
 * payment.
 */
export function UpdatePrompt() {
  const { showModal, handleRemindLater, ...update } = useUpdatePrompt();
  const isAtHome = Object.hasOwn(TABS, useCurrentRouteName() ?? "");
  return (
    <UpdatePromptModal
      {...update}
      visible={showModal && (update.forceUpdate || isAtHome)}
      onRemindLater={handleRemindLater}
    />
  );
}
