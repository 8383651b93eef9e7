import { useProfilesQuery } from "../pool/miningQueries";

/** One of the signed-in user's profiles. `profile` is undefined if the list doesn't have it. */
export function useProfile(profileId: string) {
  const query = useProfilesQuery();
  return { query, profile: query.data?.find(({ id }) => id === profileId) };
}
