/*
 * Shows the widgets of the account screens with fixed sample texts. Two states make them respond:
 * `kind` is the choice that the radio buttons and the select items share, and `task` is the state
 * handed to the loading modal. No account is read or changed.
 */
import { useState } from "react";
import { View } from "react-native";
import { TaskExecutionState } from "@/base/errors/taskExecutionState";
import { AccountActionButton } from "@/ui/buttons/AccountActionButton";
import { Button } from "@/ui/buttons/Button";
import { RadioButton } from "@/ui/fields/RadioButton";
import { TextAreaField } from "@/ui/fields/TextAreaField";
import { CreateAccountIcon, ImportAccountIcon } from "@/ui/icons/accountIcons";
import { InfoCard, InfoRow } from "@/ui/info/InfoCard";
import { LoadingModal } from "@/ui/loading/LoadingModal";
import { SelectModalItem } from "@/ui/sheets/SelectModalItem";
import { Section, Sections } from "../Section";

/**
 * Short names for the task's states, used for the initial state and the modal's buttons below.
 */
const { IDLE, PENDING, SUCCESS, ERROR } = TaskExecutionState;
/**
 * The labels also serve as React keys and as the values that `SelectModalItem` compares, so they
 * must differ from each other.
 */
const KINDS = ["For everyday payments", "Hidden from everyone"];

/** The components of the account screens. */
export function Accounts() {
  // An index into `KINDS`, not a label. Choosing the second entry in either list sets 1, and both
  // lists then mark "Hidden from everyone".
  const [kind, setKind] = useState(0);
  // The modal's `isOpen` is always set, so this state is all that changes for it. The buttons set
  // it to pending, success or error, and `close` returns it to idle.
  const [task, setTask] = useState<TaskExecutionState>(IDLE);
  // Also given to samples whose press should do nothing: while the task is idle, setting it to
  // idle again changes nothing.
  const close = () => setTask(IDLE);
  // No real task runs behind the modal. A retry sets it to pending, where it stays until something
  // calls `close`, since no result will ever arrive.
  return (
    <Sections>
      <Section title="AccountActionButton">
        <AccountActionButton
          icon={<CreateAccountIcon />}
          text="I don't have an account yet."
          subText="Create a new one"
          onPress={close}
        />
        <AccountActionButton
          icon={<ImportAccountIcon />}
          text="In progress"
          loading
          onPress={close}
        />
      </Section>
      <Section title="RadioButton">
        <View role="radiogroup">
          {KINDS.map((label, index) => (
            <RadioButton
              key={label}
              label={label}
              checked={index === kind}
              onPress={() => setKind(index)}
            />
          ))}
        </View>
      </Section>
      <Section title="TextAreaField">
        <TextAreaField aria-label="Note" placeholder="As many lines as you like, up to a point" />
      </Section>
      <Section title="InfoCard">
        <InfoCard title="Account">
          <InfoRow
            isFirst
            mono
            label="Address"
            value="kel01007e53c...bfc1d8c3"
            onShowDetail={close}
          />
          <InfoRow primary label="Spendable Balance" value="1,000.00 KELV" />
          <InfoRow label="Join Date" value="Dec 26, 2026 - 08:29 (GMT+0)" />
        </InfoCard>
      </Section>
      <Section title="SelectModalItem">
        <View role="radiogroup">
          {KINDS.map((label, index) => (
            <SelectModalItem
              key={label}
              value={label}
              currentSelected={KINDS[kind]}
              onPress={() => setKind(index)}
            >
              {label}
            </SelectModalItem>
          ))}
          <SelectModalItem value="" currentSelected="" isEditEnabled onPress={close}>
            To be removed
          </SelectModalItem>
        </View>
      </Section>
      <Section title="LoadingModal">
        {[PENDING, SUCCESS, ERROR].map((state) => (
          <Button key={state} onPress={() => setTask(state)}>
            {state}
          </Button>
        ))}
      </Section>
      <LoadingModal
        isOpen
        statusAPI={task}
        loadingText="Processing..."
        doneText="Account created."
        errorText="Failed to create account."
        errorSubText="(network error.)"
        onClose={close}
        onRetry={() => setTask(PENDING)}
        onBack={close}
        bottomContent={<Button onPress={close}>Enough</Button>}
      />
    </Sections>
  );
}
