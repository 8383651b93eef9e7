import type { NativeStackNavigationOptions } from "@react-navigation/native-stack";
import type { ComponentType } from "react";
import type { ColorMode } from "@/base/theme/palette";
import type { TextKey } from "@/i18n/keys";

export type RouteOf<Params = Record<string, unknown>> = {
  component: ComponentType;
  /** Without a title the screen has no header. */
  title: TextKey | undefined;
  /** Of a screen that looks the same in both modes of the app. */
  colorMode?: ColorMode;
  /** False where the user must not go back by hand. */
  hasWayBack?: boolean;
  /** Goes on drawing and counting while other screens cover it. */
  staysLive?: boolean;
  /**
   * A browser opens the screen again after a reload; the parameters named here stand in its address bar and in
   * its history. Only ids, and no address at all for a screen that shows a secret or is a step of a flow.
   * Whoever sends the user a link chooses them: the screen must cope with an id that it doesn't know.
   *
   * "home" for a screen from which something is sent: after a reload nobody should meet the form again and send
   * it twice, but see on the home screen what has become of it.
   */
  address?: readonly (keyof NonNullable<Params> & string)[] | "home";
  /** It also opens by an address that lacks ids, the last ones or all. */
  copesWithoutIds?: boolean;
  /** The rest of the header: a title from the parameters, a control at the right. */
  options?(params: Partial<NonNullable<Params>>): NativeStackNavigationOptions;
};

/**
 * What a feature tells of its screens, in a `screens/routes.ts` beside them: name, parameters (plain data,
 * never a secret), the component that is loaded on first use.
 */
export type RoutesOf<Params> = { [Name in keyof Params]: RouteOf<Params[Name]> };
