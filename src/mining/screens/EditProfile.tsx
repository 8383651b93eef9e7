import { useNavigation, useRoute, type RouteProp } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { useSecureScreen } from "@/security/lock/ScreenGuard";
import { PoolPasswordRow } from "../components/PoolPasswordRow";
import { SetupParamRow } from "../components/SetupParamRow";
import { useUpdateProfileMutation } from "../pool/miningQueries";
import type { ProfileForm as Form } from "../pool/poolCalls";
import type { MiningProfile } from "../pool/poolSchemas";
import { ProfileForm } from "./ProfileForm";
import type { MiningRoutes } from "./routes";
import { useProfile } from "./useProfile";

export function EditProfile() {
  const { profileId } = useRoute<RouteProp<MiningRoutes, "miningEditProfile">>().params;
  const { profile } = useProfile(profileId);
  return profile ? <EditForm profileId={profileId} profile={profile} /> : null;
}

function EditForm({ profileId, profile }: { profileId: string; profile: MiningProfile }) {
  useSecureScreen();
  const { t } = useTranslation("mining");
  const navigation = useNavigation();
  const { mutateAsync: update } = useUpdateProfileMutation();
  const { name, description, walletAddress, username, password } = profile;
  const submit = async (body: Form) => {
    await update({ profileId, body });
    if (navigation.isFocused()) navigation.goBack();
  };
  return (
    <ProfileForm
      first={{ name, description, walletAddress }}
      submitText={t("profile.saveCta")}
      onSubmit={submit}
    >
      <SetupParamRow label={t("profile.poolUsername")} value={username} />
      <PoolPasswordRow label={t("profile.poolPassword")} value={password} />
    </ProfileForm>
  );
}
