import { fieldsOf } from "@/base/validation/fieldsOf";
import { nonEmptyText } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";

type ProfileChoice = {
  selectedProfileId: string | null;
  setSelectedProfileId: (id: string) => void;
};

/** The profile whose dashboard shows. It outlives a log-out. */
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

/** The chosen profile if there still is one, else the first. */
export const shownProfileId = (
  profiles: readonly { id?: string }[],
  selected: string | null,
): string | undefined => profiles.find(({ id }) => id && id === selected)?.id ?? profiles[0]?.id;
