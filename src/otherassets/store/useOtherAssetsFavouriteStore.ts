import {
  entryOf,
  mapEntries,
  validEntries,
  withEntryMoved,
  withoutEntry,
  type ByName,
} from "@/base/collections/entriesByName";
import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { createPersistedStore } from "@/base/storage/persistedStore";

type Ids = readonly OtherAssetsAssetId[];
type Favourites = ByName<Ids>;

/**
 * Assets that app updates have added to existing users' lists. The store's version is the length of this array, so
 * after an ID is appended, the next startup adds it to every list that isn't empty. The second "zec" must stay.
 * Otherwise, the version would be lower than the one that users' devices have already saved.
 */
const ADDED_OVER_TIME = ["sol", "btc", "zec", "zec"] as const;

const NONE: Ids = [];

/** A list that the user emptied stays empty. */
export const addAssetToFavourites = (favourites: Favourites, id: OtherAssetsAssetId): Favourites =>
  mapEntries(favourites, (ids) => (ids.length === 0 || ids.includes(id) ? ids : [...ids, id]));

type FavouriteState = {
  /** The assets on each account's home screen, by account name. */
  favourites: Favourites;
  addFavourite: (name: string, id: OtherAssetsAssetId) => void;
  removeFavourite: (name: string, id: OtherAssetsAssetId) => void;
  toggleFavourite: (name: string, id: OtherAssetsAssetId) => void;
  isFavourite: (name: string, id: OtherAssetsAssetId) => boolean;
  getFavourites: (name: string) => Ids;
  clearFavourites: (name: string) => void;
  /** Does nothing if the account already has a list. */
  initializeDefaults: (name: string, ids: Ids) => void;
  renameAccount: (name: string, newName: string) => void;
  removeAccount: (name: string) => void;
};

export const useOtherAssetsFavouriteStore = createPersistedStore<
  FavouriteState,
  Pick<FavouriteState, "favourites">
>(
  {
    name: "other-assets-favourite",
    version: ADDED_OVER_TIME.length,
    saved: ({ favourites }) => ({ favourites }),
    migrate: (saved, version) => {
      const favourites = validEntries<Ids>((Object(saved) as FavouriteState).favourites);
      return {
        favourites: ADDED_OVER_TIME.slice(version).reduce(addAssetToFavourites, favourites),
      };
    },
    restore: ({ favourites }) => ({ favourites: validEntries(favourites) }),
  },
  (set, get) => {
    const change = (next: (favourites: Favourites) => Favourites) =>
      set((state) => {
        const favourites = next(state.favourites);
        return favourites === state.favourites ? state : { favourites };
      });
    const getFavourites = (name: string) => entryOf(get().favourites, name) ?? NONE;
    const put = (name: string, ids: Ids) => change((all) => ({ ...all, [name]: ids }));
    return {
      favourites: {},
      getFavourites,
      isFavourite: (name, id) => getFavourites(name).includes(id),
      addFavourite: (name, id) => {
        if (!getFavourites(name).includes(id)) put(name, [...getFavourites(name), id]);
      },
      removeFavourite: (name, id) =>
        put(
          name,
          getFavourites(name).filter((other) => other !== id),
        ),
      toggleFavourite: (name, id) => {
        const { isFavourite, addFavourite, removeFavourite } = get();
        (isFavourite(name, id) ? removeFavourite : addFavourite)(name, id);
      },
      clearFavourites: (name) => put(name, NONE),
      initializeDefaults: (name, ids) => {
        if (!entryOf(get().favourites, name)) put(name, ids);
      },
      renameAccount: (name, newName) => change((all) => withEntryMoved(all, name, newName)),
      removeAccount: (name) => change((all) => withoutEntry(all, name)),
    };
  },
);
