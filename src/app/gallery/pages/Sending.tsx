import { useState } from "react";
import { View } from "react-native";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { MerchantPaymentRecoveryNotice } from "@/chain/payment/confirm/MerchantPaymentRecoveryNotice";
import { GaslessFeeToggle } from "@/chain/tokens/form/GaslessFeeToggle";
import { AmountField } from "@/send/form/AmountField";
import { ChosenContact } from "@/send/form/ChosenContact";
import { FormSection } from "@/send/form/FormSection";
import { SendAssetSelector } from "@/send/form/SendAssetSelector";
import { SendFeeSection } from "@/send/form/SendFeeSection";
import { SendFormOverviewSection } from "@/send/form/SendFormOverviewSection";
import { Button } from "@/ui/buttons/Button";
import { FieldMessage } from "@/ui/fields/FieldMessage";
import { SendLoadingModal } from "@/ui/loading/SendLoadingModal";
import { SendStageProgress } from "@/ui/loading/SendStageProgress";
import { Section, Sections } from "../Section";

const OPTIONS = ["KELV", "DOLV", "A token with a long symbol"].map((symbol, index) => ({
  id: symbol,
  symbol,
  balanceText: ["1,250.50", "98,765,432.1234", "0.00"][index]!,
  isNVT: index > 0,
}));

const STAGES = ["Preparing", "Signing", "Submitting"].map((label) => ({
  key: label,
  label,
  title: `${label} your transaction`,
}));

export function Sending() {
  const [asset, setAsset] = useState("KELV");
  const [amount, setAmount] = useState("12.5");
  const [isGasless, setIsGasless] = useState(false);
  const [state, setState] = useState<TaskExecutionState>(TaskExecutionState.IDLE);
  const close = () => setState(TaskExecutionState.IDLE);
  return (
    <Sections>
      <Section title="SendAssetSelector">
        <SendAssetSelector options={OPTIONS} selectedId={asset} onSelect={setAsset} />
      </Section>
      <Section title="SendFormOverviewSection">
        <SendFormOverviewSection
          displayName="An account with a name that is too long"
          formattedBalance="98,765,432.1234 KELV"
        />
      </Section>
      <Section title="AmountField, ChosenContact">
        <FormSection>
          <ChosenContact nickname="Bo" address={`kel01007${"7f".repeat(64)}`} />
          <View>
            <AmountField
              aria-label="Amount"
              value={amount}
              onChangeText={setAmount}
              isShowButtonMaxAmount
              maxAmount="1250.50"
              hasError
            />
            <FieldMessage>You have exceeded your spendable amount.</FieldMessage>
          </View>
          <AmountField
            aria-label="Loading"
            value={amount}
            onChangeText={setAmount}
            isShowButtonMaxAmount
            isMaxAmountLoading
          />
        </FormSection>
      </Section>
      <Section title="SendFeeSection">
        <SendFeeSection value="0.02 KELV" />
        <SendFeeSection value="0.02 KELV" hasError notice="The fee may vary." autoExpand />
      </Section>
      <Section title="GaslessFeeToggle">
        <GaslessFeeToggle symbol="TOVI" fee="0.1" value={isGasless} onChange={setIsGasless} />
      </Section>
      <Section title="MerchantPaymentRecoveryNotice">
        <MerchantPaymentRecoveryNotice
          recovery={{ stage: "submitted", request: { orderId: "A-1047" } }}
          onViewOrder={close}
        />
      </Section>
      <Section title="SendLoadingModal">
        <Button onPress={() => setState(TaskExecutionState.PENDING)}>In progress</Button>
        <Button onPress={() => setState(TaskExecutionState.ERROR)}>Failed</Button>
      </Section>
      <Section title="SendStageProgress">
        <SendStageProgress
          stages={STAGES}
          currentStep={1}
          subtitle="Please keep the app open"
          statusMessage="Waiting for the network."
        />
      </Section>
      <SendLoadingModal
        isOpen={state !== TaskExecutionState.IDLE}
        statusAPI={state}
        loadingText="Submitting your transaction"
        errorText="Transaction failed"
        errorSubText="There was a problem processing your transaction."
        onRetry={close}
        onClose={close}
      />
    </Sections>
  );
}
