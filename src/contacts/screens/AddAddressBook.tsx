/*
 * Shows the form for a new contact, which can be saved for several chains at once. The chosen
 * chain and the ticked ones make up `chains`, and both the nickname check and the save use this
 * list, so they can't disagree about where the contact goes. The texts are kept by
 * `useContactForm`; the state here is just the choice of chains. Whenever that choice changes, the
 * form is asked to validate again.
 */
import { useState } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { TOUCH_SIZE } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { ChainAvatar } from "../ChainAvatar";
import {
  ADDRESS_BOOK_CHAINS,
  evmCrossAddTargets,
  getAddressBookChain,
  type AddressBookChain,
  type AddressBookChainType,
} from "../chains";
import { useAddressBookStore } from "../useAddressBookStore";
import { ContactFormPage, FieldTitle } from "./ContactFormPage";
import { useContactForm } from "./useContactForm";

/**
 * `onSaved` gets a translated message that names the chains. Leaving the screen is up to the
 * caller, as nothing here navigates.
 */
type Props = { onSaved: (message: string) => void };

export function AddAddressBook({ onSaved }: Props) {
  const { t } = useTranslation("addressBook");
  const networkMode = useCurrentAccountNetworkMode();
  const [chainType, setChainType] = useState<AddressBookChainType>("KELV");
  /** The other chains to add the address to. */
  const [ticked, setTicked] = useState<readonly AddressBookChainType[]>([]);
  const targets = evmCrossAddTargets(chainType);
  // The chosen chain comes first, then the ticked ones in the order of `targets`, no matter in
  // which order they were ticked. Starting from `targets` also keeps out ticks that don't belong
  // to the chosen chain.
  const chains = [
    chainType,
    ...targets.map((target) => target.chainType).filter((target) => ticked.includes(target)),
  ];
  // Only the store's functions are needed, so the component doesn't subscribe and isn't rendered
  // again when contacts change.
  const { checkNicknameExists, saveContactToChains } = useAddressBookStore.getState();
  const form = useContactForm(
    { nickname: "", address: "", note: "" },
    {
      chainType,
      networkMode,
      // One chain that already has the nickname on this network is enough, so ticking a further
      // chain can make an accepted nickname invalid.
      isTaken: (name) => chains.some((chain) => checkNicknameExists(name, chain, networkMode)),
    },
  );

  // Ticks all targets of the new chain, so the user removes what isn't wanted, and drops the ticks
  // made for the previous chain. Everything is validated again, since the form's rules depend on
  // the chain.
  const choose = (chosen: AddressBookChainType) => {
    setChainType(chosen);
    setTicked(evmCrossAddTargets(chosen).map((target) => target.chainType));
    form.validate();
  };
  const toggle = (target: AddressBookChainType) => {
    setTicked(
      ticked.includes(target) ? ticked.filter((other) => other !== target) : [...ticked, target],
    );
    // The ticks only decide where the nickname must be free, so validation is asked for that field
    // alone.
    form.validate({ nickname: true });
  };

  const save = () =>
    form.submit((contact) => {
      // The callback returns the text key of an error, or undefined after success. A taken
      // nickname is reported before a full chain if both occur. `onSaved` is reached only when
      // neither list has an entry.
      const result = saveContactToChains(contact, chains, networkMode);
      if (result.duplicateChains.length > 0) return "wallet:send.errorNickname";
      if (result.fullChains.length > 0) return "wallet:send.maximumText";
      const names = result.savedChains.map((chain) => getAddressBookChain(chain).displayName);
      onSaved(t("savedToChains", { chains: names.join(", ") }));
      return undefined;
    });

  return (
    <ContactFormPage
      form={form}
      nicknameTitle={t("nickname")}
      nicknamePlaceholder={t("nicknamePlaceholder")}
      addressTitle={t("walletAddress")}
      submitText={t("add")}
      onSubmit={save}
      header={
        <View>
          <FieldTitle>{t("chain")}</FieldTitle>
          <View role="radiogroup" aria-label={t("chain")} style={styles.pills}>
            {ADDRESS_BOOK_CHAINS.map((chain) => (
              <ChainPill
                key={chain.chainType}
                chain={chain}
                isChosen={chain.chainType === chainType}
                onPress={() => choose(chain.chainType)}
              />
            ))}
          </View>
        </View>
      }
    >
      {targets.length > 0 && (
        <View>
          <FieldTitle>{t("crossAddTitle")}</FieldTitle>
          {targets.map((target) => (
            <TargetRow
              key={target.chainType}
              chain={target}
              isTicked={ticked.includes(target.chainType)}
              onPress={() => toggle(target.chainType)}
            />
          ))}
        </View>
      )}
    </ContactFormPage>
  );
}

type PillProps = { chain: AddressBookChain; isChosen: boolean; onPress: () => void };

function ChainPill({ chain, isChosen, onPress }: PillProps) {
  const { colorScheme } = useColorMode();
  const { primary, primaryMuted, inputBorder, lightestGray, lightBlue } = colorScheme;
  // Both states have a border of the same width and differ only in color, so choosing a pill
  // doesn't shift its neighbours.
  const pillStyle = isChosen
    ? { borderColor: primary, backgroundColor: primaryMuted }
    : { borderColor: inputBorder };
  return (
    <Pressable
      role="radio"
      aria-label={chain.displayName}
      aria-checked={isChosen}
      onPress={onPress}
      {...pressOnSpace(onPress)}
      style={({ pressed }) => [styles.pill, pillStyle, pressed && styles.pressed]}
    >
      <ChainAvatar chain={chain} size={20} withLogo={false} />
      <Text style={[styles.name, { color: isChosen ? lightBlue : lightestGray }]}>
        {chain.displayName}
      </Text>
    </Pressable>
  );
}

type TargetProps = { chain: AddressBookChain; isTicked: boolean; onPress: () => void };

/**
 * Unlike the pills, these rows are independent of each other, so any number can be ticked. The row
 * keeps no state: the box shows what the parent has in `ticked`.
 */
function TargetRow({ chain, isTicked, onPress }: TargetProps) {
  const { colorScheme } = useColorMode();
  const { primary, grayPrimary, lightestGray } = colorScheme;
  return (
    <Pressable
      role="checkbox"
      aria-label={chain.displayName}
      aria-checked={isTicked}
      onPress={onPress}
      {...pressOnSpace(onPress)}
      style={({ pressed }) => [styles.target, pressed && styles.pressed]}
    >
      <View
        style={[
          styles.box,
          { borderColor: isTicked ? primary : grayPrimary },
          isTicked && { backgroundColor: primary },
        ]}
      >
        {isTicked && <LineIcon name="check" size={14} color="#FFFFFF" strokeWidth={3} />}
      </View>
      <ChainAvatar chain={chain} size={20} withLogo={false} />
      <Text style={[styles.name, { color: lightestGray }]}>{chain.displayName}</Text>
    </Pressable>
  );
}

/**
 * Pills and rows are at least `TOUCH_SIZE` high, and the whole row reacts to a press, so the box
 * of 20 needn't be hit exactly. Half of that height as the radius makes a pill's ends round.
 */
const styles = StyleSheet.create({
  pills: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  pill: {
    flexDirection: "row",
    alignItems: "center",
    gap: 8,
    minHeight: TOUCH_SIZE,
    paddingVertical: 8,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: TOUCH_SIZE / 2,
  },
  name: { fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  target: { flexDirection: "row", alignItems: "center", gap: 12, minHeight: TOUCH_SIZE },
  box: {
    width: 20,
    height: 20,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1.5,
    borderRadius: 4,
  },
  pressed: { opacity: 0.6 },
});
