import { CardHost } from "../CardHost";
import { HotUpdateModal } from "./hotUpdate/HotUpdateModal";
import { UpdatePrompt } from "./storeUpdate/UpdatePrompt";

/** Dialogs that can open over any screen. */
export const Notices = () => (
  <>
    <HotUpdateModal />
    <UpdatePrompt />
    <CardHost />
  </>
);
