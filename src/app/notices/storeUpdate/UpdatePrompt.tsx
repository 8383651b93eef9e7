import { useCurrentRouteName } from "../../navigation/useCurrentRouteName";
import { TABS } from "../../navigation/tabs";
import { UpdatePromptModal } from "./UpdatePromptModal";
import { useUpdatePrompt } from "./useUpdatePrompt";

/** A demand stands over every screen. An offer waits for the home screen: it must not break into a payment. */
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
