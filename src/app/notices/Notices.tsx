import { CardHost } from "../CardHost";
import { HotUpdateModal } from "./hotUpdate/HotUpdateModal";
import { UpdatePrompt } from "./storeUpdate/UpdatePrompt";

/** Dialogs that may come up over every screen. */
export const Notices = () => (
  <>
    <HotUpdateModal />
    <UpdatePrompt />
    <CardHost />
  </>
);
