import { useProfilesQuery } from "../pool/miningQueries";

/** One of the signed-in user's profiles, while the list holds it. */
export function useProfile(profileId: string) {
  const query = useProfilesQuery();
  return { query, profile: query.data?.find(({ id }) => id === profileId) };
}
