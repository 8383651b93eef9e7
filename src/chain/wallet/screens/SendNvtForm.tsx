import { useNavigation } from "@react-navigation/native";
import type { ReactNode } from "react";
import { SendFormPage } from "@/send/form/SendFormPage";
import { TokenFormFields } from "../../tokens/form/TokenFormFields";
import { useTokenForm, type FixedRecipient } from "../../tokens/form/useTokenForm";
import type { NvtItem } from "../../tokens/tokenClient";

type Props = {
  token: NvtItem;
  addressBook?: FixedRecipient;
  /** Above all else. */
  header: ReactNode;
};

/** Sends a user token. Nothing is sent from here. */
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
