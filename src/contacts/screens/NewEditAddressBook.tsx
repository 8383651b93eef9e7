/*
 * Chooses between the add form and the edit form by the route's `mode`, and gives both the same
 * ending: go back, then show a success toast.
 */
import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useLayoutEffect } from "react";
import { DEFAULT_TOAST_BOTTOM_OFFSET_ANDROID } from "@/base/config/constants";
import { toast } from "@/base/toast/toast";
import { useTranslation } from "@/i18n/useTranslation";
import { AddAddressBook } from "./AddAddressBook";
import { EditAddressBookForm } from "./EditAddressBookForm";
import type { ContactRoutes } from "./routes";

/** Adds a contact or edits an existing one. */
export function NewEditAddressBook() {
  const { params } = useRoute<RouteProp<ContactRoutes, "editAddressBook">>();
  const { t } = useTranslation("addressBook");
  const navigation = useNavigation();
  const title = t(params.mode === "add" ? "add" : "edit");
  // A layout effect sets the header title before the screen is painted, so the other mode's title
  // doesn't flash.
  useLayoutEffect(() => navigation.setOptions({ title }), [navigation, title]);

  // Each form supplies its own message, already translated.
  const finish = (text1: string) => {
    navigation.goBack();
    const bottomOffset = DEFAULT_TOAST_BOTTOM_OFFSET_ANDROID;
    toast.show({ type: "success", position: "bottom", text1, bottomOffset });
  };
  return params.mode === "add" ? (
    <AddAddressBook onSaved={finish} />
  ) : (
    <EditAddressBookForm {...params} onSaved={finish} />
  );
}
