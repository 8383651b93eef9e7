import { fieldsOf } from "@/base/validation/fieldsOf";
import { nonEmptyText } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";

type ProfileChoice = {
  selectedProfileId: string | null;
  setSelectedProfileId: (id: string) => void;
};

/** The profile shown on the dashboard. The choice survives a logout. */
export const useMiningProfileStore = createPersistedStore<ProfileChoice>(
  {
    name: "mining-profile",
    saved: ({ selectedProfileId }) => ({ selectedProfileId }),
    restore: (saved) => ({
      selectedProfileId: nonEmptyText(fieldsOf(saved).selectedProfileId) ?? null,
    }),
  },
  (set) => ({
    selectedProfileId: null,
    setSelectedProfileId: (selectedProfileId) => set({ selectedProfileId }),
  }),
);

/** The selected profile if it still exists, otherwise the first one. */
export const shownProfileId = (
  profiles: readonly { id?: string }[],
  selected: string | null,
): string | undefined => profiles.find(({ id }) => id && id === selected)?.id ?? profiles[0]?.id;
