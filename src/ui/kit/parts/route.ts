import type { ComponentType } from "react";
import type { TextKey } from "@/i18n/keys";

/**
 * What a feature tells of its screens, in a `screens/routes.ts` beside them: name, parameters (plain data,
 * never a secret: a browser shows them in its address bar), the component that is loaded on first use.
 */
export type RoutesOf<Params> = {
  [Name in keyof Params]: {
    component: ComponentType;
    title: TextKey | undefined;
    /** False where the user must not go back by hand. */
    hasWayBack?: boolean;
  };
};
