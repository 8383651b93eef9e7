import { useNavigation } from "@react-navigation/native";
import type { ReactNode } from "react";
import { SendFormPage } from "@/send/form/SendFormPage";
import { TokenFormFields } from "../../tokens/form/TokenFormFields";
import { useTokenForm, type FixedRecipient } from "../../tokens/form/useTokenForm";
import type { NvtItem } from "../../tokens/tokenClient";

type Props = {
  token: NvtItem;
  addressBook?: FixedRecipient;
  /** Shown at the top of the form. */
  header: ReactNode;
};

/** The form for sending a user token. It leads to the summary and sends nothing itself. */
export function SendNvtForm({ token, addressBook, header }: Props) {
  const navigation = useNavigation();
  const form = useTokenForm(token, addressBook);
  return (
    <SendFormPage
      canSend={form.canSend}
      onSend={() => navigation.navigate("nvtSendSummary", form.payment)}
    >
      {header}
      <TokenFormFields form={form} />
    </SendFormPage>
  );
}
