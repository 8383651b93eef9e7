/*
 * Edits a contact that is already in the address book. The outer component looks the contact up
 * and renders nothing if it's gone, so `Form` can rely on having one for its initial text.
 * Submitting validates the fields, then calls the store's `updateContact`, and `onSaved` runs only
 * after an "updated" result.
 */
import { useTranslation } from "@/i18n/useTranslation";
import type { AddressBookContact } from "../addressBook";
import { useAddressBookStore, useContact } from "../useAddressBookStore";
import { ContactFormPage } from "./ContactFormPage";
import type { ContactRef } from "./routes";
import { useContactForm } from "./useContactForm";

type Props = ContactRef & { onSaved: (message: string) => void };

/** The contact's chain can't be changed, since its address may not be valid on another one. */
export function EditAddressBookForm(props: Props) {
  const contact = useContact(props);
  return contact ? <Form {...props} contact={contact} /> : null;
}

function Form({
  contact,
  chainType,
  networkMode,
  onSaved,
}: Props & { contact: AddressBookContact }) {
  const { t } = useTranslation("wallet");
  const { checkNicknameExists, updateContact } = useAddressBookStore.getState();
  // A missing note becomes "", so an untouched note doesn't count as a change below.
  const { id, nickname, address, note = "" } = contact;
  const form = useContactForm(
    { nickname, address, note },
    {
      chainType,
      networkMode,
      // Passing the contact's own id keeps its current nickname from counting as taken.
      isTaken: (name) => checkNicknameExists(name, chainType, networkMode, id),
    },
  );
  const { fields } = form;
  const hasChanged =
    fields.nickname !== nickname || fields.address !== address || fields.note !== note;

  const save = () =>
    form.submit((changes) => {
      const result = updateContact(id, changes, chainType, networkMode);
      // A returned key is shown by the form as the nickname's error.
      if (result === "updated") onSaved(t("common:addressEditedSuccessfully"));
      return result === "duplicate" ? "wallet:send.errorNickname" : undefined;
    });
  return (
    <ContactFormPage
      form={form}
      nicknameTitle={t("editAddressBook.nickname")}
      addressTitle={t("editAddressBook.walletAddress")}
      submitText={t("editAddressBook.save")}
      canSubmit={hasChanged}
      onSubmit={save}
    />
  );
}
