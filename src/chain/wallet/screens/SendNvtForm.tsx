import { useNavigation } from "@react-navigation/native";
import type { ReactNode } from "react";
import { amountFormatted } from "@/app/base/amounts/formatNumber";
import { MAX_UTXO_PER_TX_NVT } from "@/app/base/config/constants";
import { useTranslation } from "@/i18n/useTranslation";
import { TokenFormFields } from "../../tokens/form/TokenFormFields";
import { useTokenForm, type FixedRecipient } from "../../tokens/form/useTokenForm";
import { tokenAmount } from "../../tokens/tokenAmount";
import type { NvtItem } from "../../tokens/tokenClient";
import { SendFormOverviewSection } from "../form/SendFormOverviewSection";
import { SendFormPage } from "../form/SendFormPage";

type Props = {
  token: NvtItem;
  addressBook?: FixedRecipient;
  /** Above all else. */
  header: ReactNode;
};

/** Sends a user token. Nothing is sent from here. */
export function SendNvtForm({ token, addressBook, header }: Props) {
  const { t } = useTranslation("wallet");
  const navigation = useNavigation();
  const form = useTokenForm(token, addressBook);
  const balance = tokenAmount(token.totalBalance, token.unitScale);
  return (
    <SendFormPage
      canSend={form.canSend}
      onSend={() => navigation.navigate("nvtSendSummary", form.payment)}
    >
      {header}
      <SendFormOverviewSection
        balanceLabel={t("nvt.balance")}
        formattedBalance={`${amountFormatted(balance, form.decimals, "floor")} ${token.symbol}`}
        utxoLimit={MAX_UTXO_PER_TX_NVT}
      />
      <TokenFormFields form={form} />
    </SendFormPage>
  );
}
