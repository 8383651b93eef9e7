import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { Button } from "@/ui/buttons/Button";
import { useUserStore } from "@/user/accounts/useUserStore";
import { EmptyState } from "../components/EmptyState";
import { useCreateProfileMutation } from "../pool/miningQueries";
import type { ProfileForm as Form } from "../pool/poolCalls";
import { getEligibleMiningWalletAccounts } from "../profile/eligibleWallets";
import { useMiningProfileStore } from "../profile/useMiningProfileStore";
import { ProfileForm } from "./ProfileForm";

const EMPTY: Form = { name: "", description: "", walletAddress: "" };

export function CreateProfile() {
  const { t } = useTranslation("mining");
  const navigation = useNavigation();
  const accounts = useUserStore((state) => state.accounts);
  const { mutateAsync: create } = useCreateProfileMutation();
  if (getEligibleMiningWalletAccounts(accounts).length === 0) {
    return (
      <EmptyState icon="alert" text={t("profile.noWalletAccounts")}>
        <Button
          color="ghost"
          onPress={() => navigation.navigate("setUpAccount", { isAddNewAccount: true })}
        >
          {t("profile.noWalletAccountsCta")}
        </Button>
      </EmptyState>
    );
  }
  const submit = async (form: Form) => {
    const { id } = await create(form);
    if (id) useMiningProfileStore.getState().setSelectedProfileId(id);
    if (navigation.isFocused()) navigation.goBack();
  };
  return <ProfileForm isNew first={EMPTY} submitText={t("profile.createCta")} onSubmit={submit} />;
}
