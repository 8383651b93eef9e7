/*
 * Checks both halves of a rename separately: the store accepts the new name while the disk refuses
 * it, and a second press then only has to write.
 */
import { screen, waitFor } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { storage } from "@/base/storage/storage";
import { toast } from "@/base/toast/toast";
import { useCurrentAccount, useUserStore } from "@/user/accounts/useUserStore";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { openScreens } from "../../../../tools/test/openScreens";
import { AccountNameField } from "./AccountNameField";

localNetwork();

/**
 * Reads the account through the hook, so the field receives the renamed account as its prop, as it
 * would in the app.
 */
const Details = () => <AccountNameField account={useCurrentAccount()!} />;

test("if a new name can't be saved, the user sees an error and can try again", async () => {
  const told = jest.spyOn(toast, "show");
  jest.spyOn(console, "error").mockReturnValue(undefined);
  jest.spyOn(console, "warn").mockReturnValue(undefined);
  // Loading must finish first, or the stored state could replace the account added next.
  await useUserStore.persist.whenLoaded();
  makeCurrent(await createTestAccount("Ada"));
  openScreens({ Details });
  await userEvent.type(screen.getByRole("textbox"), " 2");

  const full = jest.spyOn(storage, "setItem").mockRejectedValue(new Error("disk full"));
  const save = () => userEvent.click(screen.getByRole("button", { name: "Save" }));
  await save();
  await waitFor(() => expect(screen.getByRole("alert").textContent).toBe("Internal Error."));
  expect(told).not.toHaveBeenCalled();
  full.mockRestore();
  // The name in the store is already "Ada 2" here, so this press exercises the path that skips the
  // rename.
  await save();
  await waitFor(() => expect(told).toHaveBeenCalledTimes(1));
  expect(screen.queryByRole("alert")).toBeNull();
  expect(await storage.getItem("user-storage")).toContain("Ada 2");
});
